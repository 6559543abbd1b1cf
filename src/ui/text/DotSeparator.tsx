export function DotSeparator() {
  return <span aria-hidden="true"> · </span>
}
