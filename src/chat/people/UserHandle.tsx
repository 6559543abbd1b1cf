import { Check, Copy } from 'lucide-react'
import { useEffect, useState } from 'react'
import { useTranslation } from 'react-i18next'
import { copyText } from '#core/page/copy-text.ts'
import { mergeClassNames } from '#ui/class-names.ts'
import { IconButton } from '#ui/controls/IconButton.tsx'
import { toast } from '#ui/toast.ts'

const COPIED_MS = 1600

interface UserHandleProps {
  /** Without the at sign. */
  username: string | null | undefined
  className?: string
}

/** A username to read and to copy; nothing without one. */
export function UserHandle({ username, className }: UserHandleProps) {
  const { t } = useTranslation()
  const [copies, setCopies] = useState(0)
  const handle = username?.trim() && `@${username.trim()}`

  useEffect(() => {
    if (copies === 0) return undefined
    const timer = setTimeout(() => setCopies(0), COPIED_MS)
    return () => clearTimeout(timer)
  }, [copies])

  if (!handle) return null
  const copy = async () => {
    if (await copyText(handle)) {
      setCopies((count) => count + 1)
      toast.success(t('handle.copied'))
    } else {
      toast.error(t('handle.copyFailed'))
    }
  }
  const Icon = copies > 0 ? Check : Copy
  return (
    <span
      className={mergeClassNames(
        'inline-flex max-w-full items-center gap-1 text-small text-text-muted',
        className,
      )}
    >
      <bdi dir="ltr" className="truncate">
        {handle}
      </bdi>
      <IconButton
        aria-label={t('handle.copy')}
        onClick={() => void copy()}
        className="qu-hit size-8 rounded-pill text-teal"
      >
        <Icon aria-hidden="true" size={16} />
      </IconButton>
    </span>
  )
}
