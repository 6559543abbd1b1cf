import { Check } from 'lucide-react'
import { useTranslation } from 'react-i18next'

interface AlsoBlockCheckboxProps {
  name: string
  checked: boolean
  onChange: (checked: boolean) => void
}

export function AlsoBlockCheckbox({ name, checked, onChange }: AlsoBlockCheckboxProps) {
  const { t } = useTranslation('details')
  return (
    <label className="relative flex min-h-tap items-center gap-3 px-1">
      <input
        type="checkbox"
        checked={checked}
        onChange={(event) => onChange(event.target.checked)}
        className="peer absolute inset-0 size-full opacity-0"
      />
      <span
        aria-hidden="true"
        className="grid size-6 flex-none place-items-center rounded-tail border-[1.5px] border-input-border bg-card text-on-dark transition-colors duration-fast peer-checked:border-teal peer-checked:bg-teal peer-focus-visible:ring-2 peer-focus-visible:ring-teal-bright peer-focus-visible:ring-offset-2"
      >
        {checked && <Check size={18} strokeWidth={2.5} />}
      </span>
      {t('alsoBlock', { name })}
    </label>
  )
}
