// What the oldest supported browsers (Chromium 90, Safari 15, Firefox 90) cannot read or do.
import postcss from 'postcss'
import { type ESTree, parseSync, Visitor } from 'vite'

const NEWER_GLOBALS = ['structuredClone', 'reportError', 'requestIdleCallback']

const NEWER_STATICS = [
  'AbortSignal.any',
  'AbortSignal.timeout',
  'Array.fromAsync',
  'crypto.randomUUID',
  'Map.groupBy',
  'Object.groupBy',
  'Object.hasOwn',
  'Promise.try',
  'Promise.withResolvers',
  'Response.json',
  'URL.canParse',
  'URL.parse',
]

const NEWER_METHODS = [
  'at',
  'checkVisibility',
  'findLast',
  'findLastIndex',
  'isWellFormed',
  'throwIfAborted',
  'toReversed',
  'toSorted',
  'toSpliced',
  'toWellFormed',
]

const ITERATOR_METHODS = ['map', 'filter', 'some', 'every', 'find', 'reduce', 'take', 'toArray']

interface Script {
  /** Syntax, with the year of the language that brought it. */
  syntax: Map<string, number>
  /** Newer built-ins that are called without asking first whether they exist. */
  builtIns: Set<string>
}

const nameOf = (node: ESTree.Node): string =>
  node.type === 'Identifier'
    ? node.name
    : node.type === 'MemberExpression' && !node.computed
      ? `${nameOf(node.object)}.${node.property.name}`
      : ''

const lastName = (name: string) => name.slice(name.lastIndexOf('.') + 1)

function newerBuiltIn({ callee }: ESTree.CallExpression): string | undefined {
  const name = nameOf(callee).replace(/^(window|globalThis|self)\./, '')
  if ([...NEWER_GLOBALS, ...NEWER_STATICS].includes(name)) return name
  if (callee.type !== 'MemberExpression' || callee.computed) return undefined

  const method = callee.property.name
  if (NEWER_METHODS.includes(method)) return method
  // `map.values().filter()`: iterators learnt this late. `Object.values(x).filter()` is an array.
  const { object } = callee
  const isIterator =
    object.type === 'CallExpression' &&
    object.arguments.length === 0 &&
    /^(values|keys|entries)$/.test(lastName(nameOf(object.callee)))
  return isIterator && ITERATOR_METHODS.includes(method) ? `Iterator.${method}` : undefined
}

export function inspectScript(code: string): Script {
  const syntax: Script['syntax'] = new Map()
  const called = new Set<string>()
  const asked = new Set<string>()
  const { program, errors } = parseSync('script.js', code)
  if (errors[0]) throw new Error(errors[0].message)

  const asyncGenerator = (node: { async: boolean; generator?: boolean }) => {
    if (node.async && node.generator) syntax.set('async generator', 2018)
  }
  new Visitor({
    FunctionDeclaration: asyncGenerator,
    FunctionExpression: asyncGenerator,
    ForOfStatement: (node) => void (node.await && syntax.set('for await', 2018)),
    ObjectExpression: ({ properties }) => {
      if (properties.some(({ type }) => type === 'SpreadElement')) syntax.set('object spread', 2018)
    },
    ObjectPattern: ({ properties }) => {
      if (properties.some(({ type }) => type === 'RestElement')) syntax.set('object rest', 2018)
    },
    CatchClause: ({ param }) => void (param || syntax.set('catch without a name', 2019)),
    ChainExpression: () => void syntax.set('?.', 2020),
    LogicalExpression: ({ operator }) => void (operator === '??' && syntax.set('??', 2020)),
    AssignmentExpression: ({ operator }) => {
      if (['??=', '||=', '&&='].includes(operator)) syntax.set(operator, 2021)
    },
    // Class fields were written into the language a year after these browsers had them.
    PropertyDefinition: () => void syntax.set('class field', 2021),
    PrivateIdentifier: () => void syntax.set('private name', 2021),
    StaticBlock: () => void syntax.set('static block', 2022),
    ImportDeclaration: ({ attributes }) => {
      if (attributes.length > 0) syntax.set('import attributes', 2025)
    },
    VariableDeclaration: ({ kind }) => void (/using/.test(kind) && syntax.set('using', 2026)),
    Literal: (node) => {
      if ('bigint' in node) syntax.set('big integer', 2020)
      if (!('regex' in node)) return
      const { pattern, flags } = node.regex
      if (/\(\?<[=!]/.test(pattern)) syntax.set('look-behind (Safari 16.4)', 2023)
      if (/\(\?<\w/.test(pattern) || flags.includes('s')) syntax.set('new pattern syntax', 2018)
      if (/[dv]/.test(flags) || /\(\?[ims-]+:/.test(pattern)) syntax.set('pattern flags', 2022)
    },
    BinaryExpression: ({
      operator,
      left,
    }: ESTree.BinaryExpression | ESTree.PrivateInExpression) => {
      if (operator !== 'in') return
      if (left.type === 'PrivateIdentifier') syntax.set('#name in', 2022)
      if (left.type === 'Literal') asked.add(String(left.value))
    },
    UnaryExpression: ({ operator, argument }) => {
      if (operator === 'typeof') asked.add(lastName(nameOf(argument)))
    },
    CallExpression: (node) => {
      const name = node.optional ? undefined : newerBuiltIn(node)
      if (name) called.add(name)
    },
  }).visit(program)

  return { syntax, builtIns: new Set([...called].filter((name) => !asked.has(lastName(name)))) }
}

const NEWER_AT_RULES = ['layer', 'container', 'scope', 'starting-style']
const NEWER_SELECTORS = /:(has|dir|user-valid|user-invalid|popover-open)\b/
const NEWER_VALUES = /\b(color-mix|oklch|oklab|lch|lab|color|light-dark)\(/
const NEWER_UNITS = /\d[sdl]v(h|w|b|i|min|max)\b/
const NEWER_PROPERTIES = ['rotate', 'scale', 'translate']

/** What the oldest browsers cannot read in a style sheet. What stands inside `@supports` they skip. */
export function inspectStyle(css: string): Set<string> {
  const found = new Set<string>()

  const inspect = (container: postcss.Container) => {
    container.each((node) => {
      if (node.type === 'atrule') {
        if (node.name === 'supports') return
        if (NEWER_AT_RULES.includes(node.name)) found.add(`@${node.name}`)
      }
      if (node.type === 'rule') {
        if (container.type === 'rule') found.add(`nesting (${node.selector})`)
        const selector = NEWER_SELECTORS.exec(node.selector)
        if (selector) found.add(selector[0])
      }
      if (node.type === 'decl') {
        if (NEWER_PROPERTIES.includes(node.prop)) found.add(`${node.prop}:`)
        const value = NEWER_VALUES.exec(node.value)
        if (value) found.add(value[0])
        if (NEWER_UNITS.test(node.value) && !hasOlderTwin(node)) {
          found.add(`${node.prop}: ${node.value}`)
        }
      }
      if ('nodes' in node && node.nodes) inspect(node as postcss.Container)
    })
  }
  inspect(postcss.parse(css))
  return found
}

/** Whether old browsers fall back to the line above. Not for a variable, of which they take any value. */
function hasOlderTwin(declaration: postcss.Declaration): boolean {
  const before = declaration.prev()
  return (
    !declaration.prop.startsWith('--') &&
    before?.type === 'decl' &&
    before.prop === declaration.prop &&
    !NEWER_UNITS.test(before.value)
  )
}
