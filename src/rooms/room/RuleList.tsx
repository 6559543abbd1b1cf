import { CircleCheck } from 'lucide-react'
import { Dialled } from '#ui/text/Dialled.tsx'

export function RuleList({ title, rules }: { title?: string; rules: readonly string[] }) {
  return (
    <div>
      {title && <h2 className="mb-2 font-bold text-heading">{title}</h2>}
      <ul className="space-y-2.5">
        {rules.map((rule) => (
          <li key={rule} className="flex gap-2.5">
            <CircleCheck aria-hidden="true" size={20} className="mt-1 flex-none text-success" />
            <bdi className="min-w-0 [overflow-wrap:anywhere]">
              <Dialled text={rule} />
            </bdi>
          </li>
        ))}
      </ul>
    </div>
  )
}
