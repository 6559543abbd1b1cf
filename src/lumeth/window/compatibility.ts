import type { TFunction } from 'i18next'
import { isolated } from '#lib/direction-overrides.ts'
import { lookUp } from '#lib/look-up.ts'
import { localizeDigits } from '#ui/time/format.ts'
import type { CompatibilityNote } from '../api/records.ts'

export interface CompatibilityContext {
  child: string
  host: string
}

const COMMA = '، '
/** That a child has an allergy must be said even where the note does not tell to what. */
const missingInterpolationHandler = () => '—'

function compatValueText(value: unknown, language: string): string {
  if (Array.isArray(value)) return value.map((one) => compatValueText(one, language)).join(COMMA)
  const text = String(value ?? '')
  return typeof value === 'number' || /^[\d:.\s]+$/.test(text)
    ? localizeDigits(text, language)
    : text
}

/** Every note is said, also one that is newer than our texts. */
export function compatibilitySentence(
  { key: noteKey, params }: CompatibilityNote,
  context: CompatibilityContext,
  t: TFunction<'lumeth'>,
  choiceLabel: (sectionKey: string, key: string) => string,
  language: string,
): string {
  const name = noteKey.replace(/^(lumeth\.compat\.)?(lumeth\.)?(compat\.)?/, '')
  const { child, childName, host, ...others } = params
  const names = {
    child: isolated(compatValueText(child ?? childName, language) || context.child),
    host: isolated(compatValueText(host, language) || context.host),
  }
  const values = Object.fromEntries(
    Object.entries(others).map(([param, value]) => [param, compatValueText(value, language)]),
  )
  // Under `replace`, a parameter called "lng" or "count" is no option of the translator.
  const sentence = (of: string) =>
    lookUp(
      t('compat', {
        returnObjects: true,
        replace: { ...values, ...names },
        missingInterpolationHandler,
      }),
      of,
    )

  const { key } = others
  if (typeof key === 'string') {
    values.key = name === 'watch_out' || name === 'bothers' ? choiceLabel(name, key) : key
    if (name === 'cannot_handle') {
      const own = sentence(`cannot_handle_${key}`)
      if (own) return own
      values.key = lookUp(t('host.handle', { returnObjects: true }), key) ?? key
    }
  }
  const detail = Object.values(values).filter(Boolean).join(COMMA)
  return (
    sentence(name) ??
    (detail ? t('compat.generic', { ...names, detail }) : t('compat.genericBare', names))
  )
}
