/** Breathing exercises and meditations, with what their guide says. */

export const BREATHING_LINES = { inhale: '吸气', holdIn: '屏住呼吸', exhale: '呼气', holdOut: '屏住呼吸' }

/**
 * The lines in the order in which they are spoken. `minutes` is the length of the shortest exercise that contains the
 * line.
 */
const BODY_SCAN: readonly [line: string, minutes: number][] = [
  ['找一个舒服的姿势躺下，让眼睛慢慢闭上。', 5],
  ['先不用改变什么，听一听自己的呼吸。', 5],
  ['感觉身体和床相接的地方，把重量交给它。', 10],
  ['把注意力带到双脚，感觉脚趾、脚心和脚跟。', 5],
  ['呼气时，让双脚松开。', 15],
  ['慢慢向上，来到小腿和膝盖。', 5],
  ['再来到大腿，让它们沉下去。', 10],
  ['感觉骨盆和腰，哪里紧，就在哪里多停一会儿。', 5],
  ['让呼吸像潮水，经过那里，再退回去。', 15],
  ['把注意力放在肚子上，它随着呼吸轻轻起落。', 5],
  ['感觉胸口和后背，跟着呼吸慢慢打开。', 10],
  ['如果走神了，没有关系，轻轻地回来就好。', 15],
  ['来到双手，感觉手心的温度。', 5],
  ['顺着手臂向上，让肩膀放下来。', 5],
  ['松开脖子和喉咙。', 15],
  ['松开下巴，让舌头也休息。', 10],
  ['松开眼睛周围，松开额头。', 5],
  ['现在感觉整个身体，从头到脚，一起呼吸。', 10],
  ['什么都不用做，就这样待着。', 15],
  ['今天到这里。可以就这样睡去，也可以慢慢睁开眼睛。', 5],
]

const SITTING = [
  '坐稳，背自然地直起来，手放在腿上。',
  '感觉空气从鼻尖进来，又从鼻尖出去。',
  '从一数到十，每次呼气数一个数。',
  '数乱了，就从一重新开始。',
  '现在不再数了，只是陪着呼吸。',
  '听一听周围的声音，然后慢慢睁开眼睛。',
]

export interface GuidanceStep {
  text: string
  duration: number
}

/** The lines share the time equally. The last one also gets the remaining seconds. */
function stepsOf(lines: readonly string[], seconds: number): GuidanceStep[] {
  const each = Math.floor(seconds / lines.length)
  return lines.map((text, at) => ({
    text,
    duration: at < lines.length - 1 ? each : seconds - each * (lines.length - 1),
  }))
}

const scriptOf = (minutes: number) => ({
  minutes,
  steps: stepsOf(
    BODY_SCAN.flatMap(([line, shortest]) => (shortest <= minutes ? [line] : [])),
    minutes * 60,
  ),
})

export const PRACTICES = [
  {
    id: 'breathing',
    title: '潮汐呼吸',
    icon: '🌊',
    description: '吸气四秒，呼气六秒，像潮水来了又退。',
    type: 'breathing' as const,
    defaultDuration: 300,
    breathingPattern: { inhale: 4, holdIn: 0, exhale: 6, holdOut: 0 },
  },
  {
    id: 'box_breathing',
    title: '方形呼吸',
    icon: '🍃',
    description: '吸气、屏息、呼气、屏息，各四秒，让心静下来。',
    type: 'breathing' as const,
    defaultDuration: 240,
    breathingPattern: { inhale: 4, holdIn: 4, exhale: 4, holdOut: 4 },
  },
  {
    id: 'body_scan',
    title: '睡前身体扫描',
    icon: '🌙',
    description: '从脚到头，一处一处地松开，适合躺下以后。',
    type: 'meditation' as const,
    defaultDuration: 600,
    durationScripts: [5, 10, 15].map(scriptOf),
  },
  {
    id: 'sitting',
    title: '三分钟静坐',
    icon: '🕯️',
    description: '什么也不用准备，坐下来，陪呼吸待一会儿。',
    type: 'meditation' as const,
    defaultDuration: 180,
    steps: stepsOf(SITTING, 180),
  },
]

/** All lines that need a recording. */
export const GUIDED_LINES = [
  ...new Set([...Object.values(BREATHING_LINES), ...BODY_SCAN.map(([line]) => line), ...SITTING]),
]
