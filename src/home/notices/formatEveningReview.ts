const TITLES: Readonly<Record<string, string>> = {
  做成的事: '一、做成的事',
  待核实: '二、待核实',
  明天只做一件事: '三、明天只做一件事',
}

const HEADING =
  /(?:^|[\s，。；;、])\s*(?:[*#]{1,2}\s*)?(?:\d{1,2}\s*[.、)]|[一二三四五]\s*、)?\s*(做成的事|待核实|明天只做一件事)\s*[*#]{0,2}\s*[：:]?/gu
const LEADING = /^[\s，。；;、:：]+/
const TRAILING = /[\s，；;、]+$/
const FULL_STOPS = /[。.]+$/

/**
 * Splits a review that is a single line into up to three lists with headings. A review with several lines isn't
 * changed.
 */
export function formatEveningReview(review: string): string {
  const text = review.trim()
  if (/[\r\n]/.test(text)) return review
  const headings = Array.from(text.matchAll(HEADING))
  const blocks = headings.flatMap(({ 0: heading, 1: key, index }, at) => {
    if (headings.findIndex((other) => other[1] === key) !== at) return []
    const section = text
      .slice(index + heading.length, headings[at + 1]?.index)
      .replace(LEADING, '')
      .replace(TRAILING, '')
      .replace(FULL_STOPS, '')
      .trim()
    return section ? [`**${TITLES[key!]}**\n- ${section}`] : []
  })
  return blocks.length > 1 ? blocks.join('\n\n') : review
}
