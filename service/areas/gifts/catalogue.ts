/** The gifts that can be given. Their files are made by tools/paint/gifts. */
export const gifts = [
  { name: 'heart', nameRu: 'Сердце', nameEn: 'Heart', coinPrice: 10, durationMs: 3000 },
  { name: 'balloons', nameRu: 'Шарики', nameEn: 'Balloons', coinPrice: 50, durationMs: 3000 },
  { name: 'star', nameRu: 'Золотая звезда', nameEn: 'Golden star', coinPrice: 150, durationMs: 3000 },
  { name: 'butterfly', nameRu: 'Бабочка', nameEn: 'Butterfly', coinPrice: 500, durationMs: 4000 },
  { name: 'crown', nameRu: 'Корона', nameEn: 'Crown', coinPrice: 2000, durationMs: 4000 },
  // Only the house gives it: it cannot be bought.
  { name: 'diamond', nameRu: 'Бриллиант', nameEn: 'Diamond', coinPrice: null, durationMs: 4000 },
] as const

export type GiftName = (typeof gifts)[number]['name']
