/** Moments that are everybody's own, by the hour at which most people have them: 下班后 · 睡前 */

export const minutesOf = (time: string) => 60 * Number(time.slice(0, 2)) + Number(time.slice(3))

/** 早半小时 */
export function shift(time: string, by: number): string {
  const minutes = (minutesOf(time) + by + 1440) % 1440
  return `${String(Math.floor(minutes / 60)).padStart(2, '0')}:${String(minutes % 60).padStart(2, '0')}`
}

const USUAL: readonly [RegExp, string][] = [
  [/午[休睡]/, '14:00'],
  [/起床|睡醒|醒来|^起来/, '07:00'],
  [/早[饭餐]/, '08:00'],
  [/出门/, '08:00'],
  [/[午中]饭后|吃[完过][午中]饭/, '13:00'],
  [/[午中]饭/, '12:30'],
  [/下了?班/, '18:00'],
  [/晚饭|晚自习/, '19:00'],
  [/睡前|睡觉/, '22:00'],
]
/** Everybody's own, but not far from this: 下班前 · 睡前 */
export function usualHour(text: string): string | undefined {
  const [words, hour] = USUAL.find(([name]) => name.test(text)) ?? []
  return words && hour && new RegExp(`(?:${words.source})之?前`).test(text) ? shift(hour, -30) : hour
}

export const OWN_MOMENT =
  /^(?:等|我)*(?:下了?班|放学|(?:吃[完过]?)?[早午晚]饭|睡前|午[休睡](?:起来|醒来?)?|睡觉?|出门|起床|起来|醒来|睡醒)(?:[之以]?[前后]|的?时候?)?[\s，,]*(?=.{2})/
