/** A language goes by its own name, so that whoever cannot read the other one finds it. */
export const languageLabel = (language: string) => (language === 'fa' ? 'فارسی' : 'English')
