/** In pixels: the letters of an iPhone whose text size nobody has changed, which are 16 pixels here. */
const usual = 17
/** More would leave no room for two words in a line. */
const most = 2 * usual

/** Other phones enlarge the text of pages by themselves. An iPhone only tells its text size, by the size of one font. */
export function followTextSize() {
  // Macs know the font, too, at a size of its own.
  if (!CSS.supports('-webkit-touch-callout', 'none')) return
  const ruler = document.createElement('div')
  ruler.style.cssText = 'font:-apple-system-body;position:fixed;width:1em'
  document.body.append(ruler)
  new ResizeObserver(() => {
    document.documentElement.style.fontSize = `${(Math.min(most, ruler.offsetWidth) / usual) * 100}%`
  }).observe(ruler)
}
