import { ChatChoiceProps, ChatSuggestionProps, XiaohongshuDraftProps } from './chatPropsSchemas'

const choice = (...options: string[]) => ({ question: '先做哪件？', options })
const image = (id: string) => ({ id, filename: `${id}.png`, mimeType: 'image/png' })
const video = { id: 'v', filename: 'v.mp4', mimeType: 'video/mp4' }
const draft = (kind: string, ...assets: object[]) => ({ title: '海', body: '风', tags: [], kind, assets })
const relax = (durationSeconds: number) => ({
  kind: 'relax',
  exercise: {
    type: 'meditation',
    exerciseId: 'box_4',
    exerciseType: 'breathing',
    title: '',
    icon: '',
    description: '',
    durationSeconds,
  },
})

test.each([
  [ChatChoiceProps, choice('散步', '字'.repeat(30)), true],
  [ChatChoiceProps, choice('散步', '字'.repeat(31)), false],
  [ChatChoiceProps, choice('散步', '先\n休息'), false],
  [ChatChoiceProps, choice('散步'), false],
  [ChatSuggestionProps, relax(60), true],
  [ChatSuggestionProps, relax(59), false],
  [ChatSuggestionProps, relax(1801), false],
  [ChatSuggestionProps, { kind: 'todo_review', items: [{ id: '1', title: '买票' }], date: '' }, false],
  [XiaohongshuDraftProps, draft('images', image('a'), image('b')), true],
  [XiaohongshuDraftProps, draft('images', image('a'), image('a')), false],
  [XiaohongshuDraftProps, draft('images', video), false],
  [XiaohongshuDraftProps, draft('video', video, image('a')), true],
  [XiaohongshuDraftProps, draft('video', image('a'), video), false],
  [XiaohongshuDraftProps, draft('video', video, image('a'), image('b')), false],
])('case %#', (schema, props, isValid) => {
  expect(schema.safeParse(props).success).toBe(isValid)
})
