import type { JobQuestion } from '@/services/jobQuestions'
import {
  buildQuestionAnswers,
  chooseOption,
  chooseOther,
  countMissingAnswers,
  initialQuestionDrafts,
  isRecommendedOption,
  stripRecommendedMark,
  summarizeQuestionAnswers,
  writeCustom,
  type QuestionAnswerDraft,
} from './questionAnswers'

const single: JobQuestion = { id: 'q', question: '?', options: [{ label: 'A' }, { label: 'B（推荐）' }] }
const multiple: JobQuestion = { ...single, multi_select: true, options: [{ label: 'A' }, { label: 'C' }] }
const text: JobQuestion = { id: 'q', question: '?', options: [] }
const start = (question: JobQuestion) => initialQuestionDrafts([question])['q']!
const withOther = (question: JobQuestion, words: string) =>
  writeCustom(chooseOther(question, start(question), true), words)

test.each<[string, JobQuestion, QuestionAnswerDraft, object | 'missing', string]>([
  ['the recommended option is preselected', single, start(single), { selected: ['B（推荐）'] }, 'B'],
  ['choosing another option replaces it', single, chooseOption(single, start(single), 'A'), { selected: ['A'] }, 'A'],
  ['a custom answer replaces the option', single, withOther(single, ' xyz '), { selected: [], custom: 'xyz' }, 'xyz'],
  ['an empty custom answer is missing', single, withOther(single, ' '), 'missing', ''],
  [
    'a custom answer beside a chosen option',
    multiple,
    withOther(multiple, 'xyz'),
    { selected: ['A'], custom: 'xyz' },
    'A、其他：xyz',
  ],
  [
    'no option chosen where several are possible',
    multiple,
    chooseOption(multiple, start(multiple), 'A'),
    'missing',
    '',
  ],
  [
    'a custom answer that was deselected again',
    multiple,
    chooseOther(multiple, withOther(multiple, 'xyz'), false),
    { selected: ['A'] },
    'A',
  ],
  ['an empty answer to an optional text question', text, start(text), { selected: [] }, '已跳过'],
])('%s', (_, question, draft, answer, summary) => {
  const drafts = { q: draft }
  expect(countMissingAnswers([question], drafts)).toBe(answer === 'missing' ? 1 : 0)
  if (answer === 'missing') return
  const answers = buildQuestionAnswers([question], drafts)
  expect(answers).toEqual([{ id: 'q', ...(answer as object) }])
  expect(summarizeQuestionAnswers([question], answers)).toMatchObject([{ title: '?', value: summary }])
})

test('recognises and removes the recommendation mark at the end of a label', () => {
  const labels = ['是（推荐）', '是 ( 推荐 )', 'Yes (Recommended) ', '推荐方案', '（推荐）方案']
  expect(labels.map(isRecommendedOption)).toEqual([true, true, true, false, false])
  expect(['是 ( 推荐 )', '(推荐)'].map(stripRecommendedMark)).toEqual(['是', '(推荐)'])
})
