/** Computes all colours of a theme from one or two colour names. */

/** Colour names as people say them, with hue and saturation. */
const COLORS = {
  奶油: [40, 72],
  米: [36, 45],
  杏: [30, 70],
  粉: [345, 75],
  玫瑰: [345, 60],
  天蓝: [205, 80],
  蓝: [215, 70],
  青: [185, 55],
  薄荷: [160, 50],
  绿: [140, 40],
  紫: [265, 60],
  薰衣草: [255, 55],
  黄: [46, 85],
  金: [43, 60],
  橙: [25, 85],
  橘: [25, 85],
  红: [355, 65],
  棕: [25, 38],
  咖啡: [25, 38],
  奶茶: [28, 42],
  焦糖: [28, 60],
  灰: [220, 8],
  黑: [220, 8],
  白: [220, 12],
} as const satisfies Record<string, readonly [hue: number, saturation: number]>
export type ColorName = keyof typeof COLORS
export const COLOR_NAMES = Object.keys(COLORS) as ColorName[]

const ANY = [...COLOR_NAMES].sort((a, b) => b.length - a.length).join('|')
export const readColors = (text: string): ColorName[] => [
  ...new Set((text.match(new RegExp(ANY, 'g')) ?? []) as ColorName[]),
]
/** The names of the first two colours in a text, such as 薄荷绿色配奶油色. */
export const nameColors = (text: string): string =>
  (text.match(new RegExp(`(?:${ANY})+`, 'g')) ?? [])
    .slice(0, 2)
    .map((words) => `${words}色`)
    .join('配')

function hex(hue: number, saturation: number, lightness: number): string {
  const [s, l] = [saturation / 100, lightness / 100]
  const channel = (turn: number) => {
    const at = (turn + hue / 30) % 12
    const value = l - s * Math.min(l, 1 - l) * Math.max(-1, Math.min(at - 3, 9 - at, 1))
    return Math.round(value * 255)
      .toString(16)
      .padStart(2, '0')
  }
  return `#${channel(0)}${channel(8)}${channel(4)}`
}

/** Backgrounds use the first colour, buttons the second. */
export function themeColors([first, second = first]: readonly ColorName[], isDark: boolean) {
  const [hue, full] = COLORS[first!]
  const [pressedHue, pressed] = COLORS[second!]
  const ground = (lightness: number, share = 1) => hex(hue, full * share, lightness)
  return isDark
    ? {
        background: ground(7, 0.4),
        foreground: ground(93, 0.3),
        card: ground(12, 0.4),
        cardForeground: ground(93, 0.3),
        primary: hex(pressedHue, pressed * 0.9, 72),
        primaryForeground: hex(pressedHue, pressed, 10),
        muted: ground(18, 0.4),
        mutedForeground: ground(74, 0.25),
        border: ground(22, 0.4),
        accent: hex(pressedHue, pressed * 0.7, 62),
      }
    : {
        background: ground(93),
        foreground: ground(13, 0.4),
        card: ground(97.5),
        cardForeground: ground(13, 0.4),
        primary: hex(pressedHue, pressed * 0.75, 28),
        primaryForeground: '#ffffff',
        muted: ground(89, 0.8),
        mutedForeground: ground(33, 0.35),
        border: ground(84, 0.6),
        accent: hex(pressedHue, pressed, 78),
      }
}
