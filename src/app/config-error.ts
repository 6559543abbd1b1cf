import { configErrorTexts } from '#i18n/config-error.ts'

/** Stands in for the client when no server is named; whoever installs Quorel reads it. */
export function showConfigError(root: HTMLElement, missingKeys: readonly string[]) {
  const { en, fa } = configErrorTexts
  const block = document.createElement('main')
  block.className =
    'mx-auto flex min-h-screen max-w-[520px] flex-col justify-center gap-3 p-6 text-center'
  block.style.fontFamily = 'system-ui, sans-serif'

  const paragraph = (language: 'en' | 'fa', text: string, className = '') => {
    const element = document.createElement('p')
    element.lang = language
    element.dir = language === 'fa' ? 'rtl' : 'ltr'
    element.className = className
    element.textContent = text
    block.append(element)
  }
  paragraph('en', en.title, 'text-display font-bold')
  paragraph('en', en.body)
  paragraph('fa', fa.body)
  paragraph(
    'en',
    en.missing.replace('{{keys}}', missingKeys.join(', ')),
    'text-caption text-text-muted',
  )

  // It may only have been lost on its way. The page has this link for whatever else stays away.
  const again = document.querySelector('.try-again')
  if (again) block.append(again.cloneNode(true))

  root.replaceChildren(block)
}
