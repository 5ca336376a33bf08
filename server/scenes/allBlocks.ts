/** Samples of everything that can be shown in a reply, for "#ui all". */
import { cardBlock as card, singleBlock, themeBlock, type Block, type Element } from '../assistant/blocks.ts'
import type { ReplyWriter } from '../assistant/ReplyWriter.ts'
import { mediaOf, mediaUrlAt, TEN_YEARS } from '../media.ts'
import { createTheme } from '../resources/customThemes.ts'
import { createRunDecision } from '../resources/decisions.ts'
import { userClock } from '../userClock.ts'
import { drawPicture } from './drawPicture.ts'

const part = (type: string, props: object): Element => ({ type, props })

export const exampleChoice = (): Block =>
  singleBlock('ChatChoice', { question: '下班后想先做哪件？', options: ['先散步', '先休息'] })

/** A sample of every component that a reply can show, except the approval, which needs a real request. */
export function allBlocks(writer: ReplyWriter): Block[] {
  const { world, turn } = writer
  const today = userClock(world, turn.userId).day()
  const picture = storePicture(writer)
  return [
    card(
      '三月上半月',
      '3月1日 - 3月12日',
      [
        part('Metric', { label: '跑步', value: '28.4', unit: '公里', hint: '比二月同期多 6' }),
        part('Metric', { label: '花销', value: '1286', unit: '元', hint: '比二月同期少 90' }),
        part('Metric', { label: '日记', value: '9', unit: '篇', hint: '连着写了 4 天' }),
      ],
      part('Chart', {
        type: 'bar',
        labels: ['2/16', '2/23', '3/2', '3/9'],
        series: [
          { name: '跑步', values: [8.2, 11.6, 16, 12.4] },
          { name: '散步', values: [5, 7.5, 6, 9] },
        ],
      }),
    ),
    card(
      '钱花在哪',
      '',
      part('Chart', {
        type: 'donut',
        labels: ['餐饮', '居住', '购物', '交通', '娱乐'],
        series: [{ name: '元', values: [489, 321, 244, 142, 90] }],
      }),
      part('Callout', { tone: 'warn', title: '餐饮多了一点', text: '外卖 7 次，比上半月多 3 次' }),
    ),
    card(
      '记账表里的公式',
      '',
      part('Text', { text: '贴到任意空格，就能算出这个月的餐饮。' }),
      part('Code', { language: 'excel', code: '=SUMIF(C:C,"餐饮",D:D)' }),
      part('Button', { label: '复制公式', action: 'copy', value: '=SUMIF(C:C,"餐饮",D:D)', variant: 'outline' }),
    ),
    card(
      '每天走了多久',
      '近 7 天，分钟',
      part('Chart', {
        type: 'area',
        labels: ['五', '六', '日', '一', '二', '三', '四'],
        series: [{ name: '散步', values: [22, 46, 58, 12, 28, 35, 44] }],
      }),
      part('Rating', { label: '这周的精神', value: 3.6 }),
    ),
    card(
      '离 100 公里还有多远',
      '',
      part('Progress', { label: '跑步 100 公里', value: 64, caption: '再跑 9 次，每次 4 公里' }),
      part('Quote', { text: '有些事不是想明白了才去做，是做着做着，就不必再想了。', author: '3月11日的日记' }),
      part('Badge', {
        items: [
          { text: '每周三次', tone: 'primary' },
          { text: '膝盖无不适', tone: 'success' },
          { text: '周六有雨', tone: 'warn' },
          { text: '傍晚跑' },
        ],
      }),
    ),
    singleBlock('ChoiceGroup', createRunDecision(world, turn.userId)),
    card(
      '清明回家',
      '4月4日 - 4月6日',
      part('List', {
        ordered: true,
        items: [
          { title: '请半天假', meta: '4月3日下午', done: true },
          { title: '买回程的车票', meta: '3月14日开售' },
          { title: '带上体检报告' },
        ],
      }),
      part('Divider', { label: '行程' }),
      part('Timeline', {
        items: [
          { title: '出发', time: '4月4日 09:12', meta: '提前 40 分钟到站' },
          { title: '陪爸爸复查', time: '4月5日 08:30', meta: '空腹，带医保卡' },
          { title: '返程', time: '4月6日 17:40' },
        ],
      }),
      part('Table', {
        columns: ['方式', '用时', '票价'],
        rows: [
          ['高铁', '2 小时 10 分', '¥118'],
          ['大巴', '3 小时 40 分', '¥75'],
        ],
      }),
    ),
    card(
      '回程想绕去看日出',
      '',
      part('Image', { url: picture.url, alt: '山间日出', caption: '三月初在莫干山拍的，四月日出约 05:35' }),
    ),
    card(
      '要带的东西',
      '',
      part('Heading', { text: '随身', level: 3 }),
      part('Grid', { items: ['薄外套', '给爸爸的茶', '充电器', '跑鞋'] }),
      part('KeyValue', {
        items: [
          { label: '天气', value: '小雨，12 - 18 度' },
          { label: '到站接人', value: '妈妈' },
        ],
      }),
      [
        part('Button', { label: '复制清单', action: 'copy', value: '薄外套\n茶\n充电器\n跑鞋', variant: 'outline' }),
        part('Button', { label: '查看待办', action: 'navigate', value: '/goals?seg=todos' }),
      ],
    ),
    themeBlock(createTheme(world, turn.userId).id, '潮间带'),
    singleBlock('XiaohongshuDraft', {
      title: '把周末还给海边',
      body: '六点出门，赶上退潮。\n一路捡到三枚完整的贝壳。',
      tags: ['赶海', '周末去哪儿'],
      platform: 'xiaohongshu',
      kind: 'images',
      assets: [{ id: picture.id, filename: picture.filename, mimeType: picture.mimeType }],
    }),
    singleBlock('ChatSuggestion', { kind: 'todo_draft', text: '给妈妈打个电话', date: today }),
    singleBlock('ChatSuggestion', { kind: 'note_draft', text: '今天的风里有海的味道。' }),
    singleBlock('ChatSuggestion', {
      kind: 'relax',
      exercise: {
        type: 'meditation',
        exerciseId: 'box_breathing',
        exerciseType: 'breathing',
        title: '方块呼吸',
        icon: '🌬️',
        description: '四拍吸、四拍停、四拍呼、四拍停',
        durationSeconds: 240,
      },
    }),
    exampleChoice(),
  ]
}

function storePicture({ world, turn }: ReplyWriter) {
  const bytes = drawPicture()
  const fields = { type: 'image', filename: '傍晚的海.png', mimeType: 'image/png', size: bytes.length }
  const picture = mediaOf(world).insert(turn.userId, { ...fields, width: 480, height: 320 })
  void world.files.write(picture.id, bytes)
  return { ...picture, url: mediaUrlAt(world, turn.origin, picture.id, TEN_YEARS) }
}
