/** A legal text as it is drawn: nothing of the server's page but its words. */
export interface LegalBlock {
  kind: 'heading' | 'paragraph'
  text: string
}

const LEGAL_FETCH_TIMEOUT_MS = 15_000
const LEGAL_HEADING_TAGS = ['H1', 'H2', 'H3', 'H4', 'H5', 'H6']
const LEGAL_PARAGRAPH_TAGS = ['P', 'LI', 'BLOCKQUOTE', 'DT', 'DD', 'PRE']
const LEGAL_STRIPPED_SELECTOR =
  'script, style, noscript, template, iframe, object, embed, svg, math, head, nav'

/** A browser parts the words around these, even where the server's page has no blank. */
const PARTING_SELECTOR = [
  ...LEGAL_HEADING_TAGS,
  ...LEGAL_PARAGRAPH_TAGS,
  'BR',
  'DIV',
  'TH',
  'TD',
].join()

function squeezeWhitespace(text: string): string {
  return text.replace(/\s+/g, ' ').trim()
}

/** Paragraphs are parted by empty lines. */
function plainTextParagraphs(text: string): LegalBlock[] {
  return text
    .split(/\r?\n\s*\n/)
    .map(squeezeWhitespace)
    .filter(Boolean)
    .map((paragraph) => ({ kind: 'paragraph', text: paragraph }))
}

function blocksIn(parent: Element): LegalBlock[] {
  return Array.from(parent.children).flatMap((element): LegalBlock[] => {
    const isHeading = LEGAL_HEADING_TAGS.includes(element.tagName)
    if (!isHeading && !LEGAL_PARAGRAPH_TAGS.includes(element.tagName)) return blocksIn(element)
    const text = squeezeWhitespace(element.textContent ?? '')
    return text ? [{ kind: isHeading ? 'heading' : 'paragraph', text }] : []
  })
}

function parseLegalText(body: string, contentType: string): LegalBlock[] {
  if (!/html/i.test(contentType)) return plainTextParagraphs(body)
  const page = new DOMParser().parseFromString(body, 'text/html')
  for (const element of Array.from(page.querySelectorAll(LEGAL_STRIPPED_SELECTOR))) element.remove()
  for (const element of Array.from(page.querySelectorAll(PARTING_SELECTOR))) {
    element.before(' ')
    element.after(' ')
  }
  const root = page.querySelector('main') ?? page.body
  const blocks = blocksIn(root)
  return blocks.length > 0 ? blocks : plainTextParagraphs(root.textContent ?? '')
}

/** The documents lie outside the services: no session goes along. */
export async function fetchLegalText(address: string): Promise<LegalBlock[]> {
  const abort = new AbortController()
  const timer = setTimeout(() => abort.abort(), LEGAL_FETCH_TIMEOUT_MS)
  try {
    const response = await fetch(address, { credentials: 'omit', signal: abort.signal })
    if (!response.ok) throw new Error(`LEGAL_TEXT_${response.status}`)
    const body = await response.text()
    const blocks = parseLegalText(body, response.headers.get('content-type') ?? '')
    if (blocks.length === 0) throw new Error('LEGAL_TEXT_EMPTY')
    return blocks
  } finally {
    clearTimeout(timer)
  }
}
