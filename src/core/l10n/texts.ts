export interface Texts<T> {
  readonly en: T
  readonly ru: T
}

export type LocaleName = keyof Texts<unknown>

/** The words of one screen in both languages; the compiler holds them to the same members. */
export function texts<T>(both: { en: T; ru: NoInfer<T> }): Texts<T> {
  return both
}

type PluralForms = { one: string; other: string } | { one: string; few: string; many: string }

/** The text for a whole number of things. English has two forms, Russian three. */
export function plural(n: number, forms: PluralForms): string {
  if ('other' in forms) return n === 1 ? forms.one : forms.other
  const ones = n % 10
  const teen = n % 100 >= 11 && n % 100 <= 14
  if (ones === 1 && !teen) return forms.one
  return ones >= 2 && ones <= 4 && !teen ? forms.few : forms.many
}
