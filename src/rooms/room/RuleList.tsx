import { CircleCheck } from 'lucide-react'

export function RuleList({ title, rules }: { title?: string; rules: readonly string[] }) {
  return (
    <div>
      {title && <h2 className="mb-2 font-bold text-heading">{title}</h2>}
      <ul className="space-y-2.5">
        {rules.map((rule) => (
          <li key={rule} className="flex gap-2.5">
            <CircleCheck aria-hidden="true" size={20} className="mt-1 flex-none text-success" />
            <bdi className="min-w-0 [overflow-wrap:anywhere]">{rule}</bdi>
          </li>
        ))}
      </ul>
    </div>
  )
}
