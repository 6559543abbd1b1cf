import { replaceEqualDeep } from '@tanstack/react-query'

/** Whether two forms hold the same. Files are the same only if they are one. */
export const isSameContent = <Content>(one: Content, other: Content): boolean =>
  Object.is(replaceEqualDeep(one, other), one)
