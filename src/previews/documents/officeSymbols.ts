/**
 * Office fonts such as Wingdings have their symbols at private code points, where all other fonts show an empty box.
 * Few devices have these fonts, so the common symbols are replaced by normal Unicode characters.
 */

/** Assigns the characters of `symbols` to the code points from `first` on. */
const from = (first: number, symbols: string): [number, string][] =>
  Array.from(symbols, (symbol, at) => [first + at, symbol] as [number, string])

const SYMBOL = new Map<number, string>([
  ...from(0x41, 'ΑΒΧΔΕΦΓΗΙϑΚΛΜΝΟΠΘΡΣΤΥςΩΞΨΖ'),
  ...from(0x61, 'αβχδεφγηιϕκλμνοπθρστυϖωξψζ'),
  ...from(0xa3, '≤⁄∞ƒ♣♦♥♠↔←↑→↓°±″≥×∝∂•÷≠≡≈…'),
  ...from(0xc4, '⊗⊕∅∩∪⊃⊇⊄⊂⊆∈∉∠∇®©™∏√⋅¬∧∨⇔⇐⇑⇒⇓◊'),
  [0xe5, '∑'],
  [0xf2, '∫'],
])

const WINGDINGS = new Map<number, string>([
  ...from(0x4a, '☺😐☹'),
  ...from(0x6c, '●❍■□❐❑❒⬧⧫◆❖⬥'),
  ...from(0x9e, '·•▪○'),
  ...from(0xa7, '▪◻'),
  ...from(0xab, '★'),
  ...from(0xd8, '➢'),
  ...from(0xdf, '←→↑↓'),
  ...from(0xe8, '➔'),
  ...from(0xf0, '⇨'),
  ...from(0xfb, '✘✔☒☑'),
])

const WINGDINGS_2 = new Map<number, string>([...from(0x4f, '✗✓☒☑'), [0x97, '●'], ...from(0xa1, '■■□')])

const PRIVATE_SYMBOL = /[\uf020-\uf0ff]/g

function symbolsOf(font: string): ReadonlyMap<number, string> | undefined {
  if (/wingdings 2/i.test(font)) return WINGDINGS_2
  if (/wingdings(?! 3)/i.test(font)) return WINGDINGS
  return /symbol/i.test(font) ? SYMBOL : undefined
}

/** Replaces the symbols of an Office font in a text. Unknown ones become `otherwise`, or stay if that is missing. */
function replaceSymbols(text: string, font: string, otherwise?: string): string {
  const symbols = symbolsOf(font)
  return text.replace(PRIVATE_SYMBOL, (symbol) => symbols?.get(symbol.charCodeAt(0) - 0xf000) ?? otherwise ?? symbol)
}

/**
 * Replaces a single symbol on a slide. It may be stored as an ordinary letter: "J" is ☺ in the font Wingdings. Longer
 * texts and texts in other fonts are returned unchanged. An unknown symbol becomes `otherwise`.
 */
export function readableSymbol(text: string, font: string, otherwise: string): string {
  if (!/^(wingdings|webdings|symbol)/i.test(font) || text.length > 1) return text
  return replaceSymbols(
    text.replace(/[!-\xff]/, (letter) => String.fromCharCode(0xf000 + letter.charCodeAt(0))),
    font,
    otherwise,
  )
}

const STYLE_RULE = /\{[^{}]*\}/g

/** Replaces the symbols in a rendered Word document. Bullets are in its styles, other symbols in its text. */
export function replaceOfficeSymbols(page: HTMLElement): void {
  for (const style of page.querySelectorAll('style'))
    style.textContent = style.textContent.replace(STYLE_RULE, (rule) =>
      replaceSymbols(rule, /font-family:([^;}]*)/.exec(rule)?.[1] ?? '', '•'),
    )
  const texts = page.ownerDocument.createTreeWalker(page, NodeFilter.SHOW_TEXT)
  while (texts.nextNode()) {
    const text = texts.currentNode as Text
    if (text.data.search(PRIVATE_SYMBOL) < 0) continue
    const font = text.parentElement?.closest<HTMLElement>('[style*="font-family"]')?.style.fontFamily
    text.data = replaceSymbols(text.data, font ?? '')
  }
}
