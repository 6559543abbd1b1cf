/** Labels and their values; what has no value is left out. */
export function Facts({ rows }: { rows: [label: string, value: string | null | false][] }) {
  return (
    <dl className="divide-y divide-hairline empty:hidden">
      {rows.map(
        ([label, value]) =>
          value && (
            <div
              key={label}
              className="flex flex-wrap items-baseline justify-between gap-x-4 py-2 leading-tight"
            >
              <dt className="flex-none text-small text-text-muted">{label}</dt>
              <dd className="flex-[1_1_8rem] text-end font-medium [overflow-wrap:anywhere]">
                {value}
              </dd>
            </div>
          ),
      )}
    </dl>
  )
}
