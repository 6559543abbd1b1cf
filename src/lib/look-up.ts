/** Whether the table itself has this word: every object also answers to "constructor". */
export function isKeyOf<Table extends object>(
  table: Table,
  word: unknown,
): word is keyof Table & string {
  return typeof word === 'string' && Object.getOwnPropertyDescriptor(table, word) !== undefined
}

/** The table's entry for a word that came from outside: a server, an address, the storage. */
export function lookUp<Table extends object>(
  table: Table,
  word: unknown,
): Table[keyof Table & string] | undefined {
  return isKeyOf(table, word) ? table[word] : undefined
}
