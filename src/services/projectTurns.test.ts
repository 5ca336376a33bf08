import { readConversationDetail, readTurn } from './projectTurns'

test('missing fields of a turn get defaults, and long texts and lists are cut', () => {
  expect(readTurn({ status: 'waiting_question', progress: 37.6, round: 0 })).toMatchObject({
    status: 'queued',
    progress: 38,
    round: 0,
    activity: null,
  })
  const items = Array.from({ length: 12 }, (_, at) => ({ text: at === 1 ? ' ' : `第 ${at} 步`, kind: 'odd' }))
  const { round, resultText, activity } = readTurn({
    resultText: '字'.repeat(100_001),
    activity: { step: 0, phase: 'odd', items },
  })
  expect([round, resultText?.length, resultText?.at(-1)]).toEqual([1, 100_000, '…'])
  expect(activity).toMatchObject({
    step: null,
    phase: 'waiting',
    items: { length: 10, 1: { text: '第 2 步', kind: 'step' } },
  })
})

test('a conversation without an id is an error; questions without text are ignored', () => {
  expect(() => readConversationDetail({ turns: [] })).toThrow('项目会话详情缺少会话数据')
  const options = Array.from({ length: 25 }, (_, at) => ({ label: `${at}` }))
  const read = (questions: unknown[]) =>
    readConversationDetail({
      conversation: { id: 'a' },
      turns: [{}, { id: 't' }],
      pendingQuestion: { requestId: 'r', questions },
      steeringReceipts: [{ id: 's', content: '', status: 'odd' }, null],
    })
  expect(read([{ id: 'q' }])).toMatchObject({ turns: [{ id: 't' }], pendingQuestion: null, steeringReceipts: [] })
  expect(read([{ id: 'q', question: '？', options }]).pendingQuestion?.questions[0]?.options).toHaveLength(20)
})
