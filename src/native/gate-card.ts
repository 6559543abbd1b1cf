import { webViewUpdateUrl } from '#core/config/profile.ts'
import { installExternalLinks } from '#core/navigation/external-links.ts'
import { type GateTexts, webViewGateCopy } from './web-view-gate.ts'

// The card draws on engines that cannot read the style sheet, so it brings the few values it needs.
const PAGE =
  'min-height:100vh;box-sizing:border-box;display:flex;align-items:center;justify-content:center;padding:24px;background:#fbf8f1'
const CARD =
  'max-width:400px;padding:32px 24px;border:1px solid #e9e0cf;border-radius:16px;background:#fffdf8;text-align:center;font:16px/1.6 Vazirmatn,system-ui,sans-serif;color:#1b3438'
const TITLE = 'margin:0 0 12px;font-size:20px;font-weight:700;line-height:1.4;color:#173b40'
const BODY = 'margin:0 0 16px'
const MUTED = 'margin:0;font-size:14px;color:#566867'
const BUTTON =
  'display:block;margin-top:24px;padding:14px 18px;border-radius:14px;background:#226b6a;color:#fffdf8;font-weight:700;text-decoration:none'

function add<Tag extends keyof HTMLElementTagNameMap>(
  parent: HTMLElement,
  tag: Tag,
  style: string,
  language?: 'fa' | 'en',
  text = '',
): HTMLElementTagNameMap[Tag] {
  const element = document.createElement(tag)
  element.style.cssText = style
  element.textContent = text
  if (language) {
    element.lang = language
    element.dir = language === 'fa' ? 'rtl' : 'ltr'
  }
  parent.appendChild(element)
  return element
}

/** Replaces the page with the request for a newer web view, in both languages at once. */
export function renderWebViewGate(root: HTMLElement, texts: { en: GateTexts; fa: GateTexts }) {
  const persian = webViewGateCopy(texts.fa)
  root.textContent = ''
  const card = add(add(root, 'main', PAGE), 'div', CARD)
  add(card, 'h1', TITLE, 'fa', texts.fa.webviewOld.title)
  add(card, 'p', BODY, 'fa', persian.body)
  add(card, 'p', MUTED, 'en', webViewGateCopy(texts.en).body)

  const address = webViewUpdateUrl
  if (!address) return
  const link = add(card, 'a', BUTTON, 'fa', persian.update)
  link.href = address
  link.target = '_blank'
  link.rel = 'noopener noreferrer'
  // The application, which else sees to such links, never starts here.
  installExternalLinks(document)
}
