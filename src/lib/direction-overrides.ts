/**
 * For the name of a person or a file. Embeddings, overrides and isolates can show "gpj.exe" as
 * "exe.jpg", or turn the sentence around the name. Half-spaces and plain direction marks stay.
 */
export function withoutDirectionOverrides(name: string): string {
  return name.replace(/[\u202a-\u202e\u2066-\u2069]/g, '')
}
