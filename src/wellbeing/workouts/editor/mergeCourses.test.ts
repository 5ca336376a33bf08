/*
 * Checks the three-way merge that runs before a save: the user's draft, the state both sides
 * started from, and the server's current plan. The tests derive both sides from one base course of
 * three steps, merge them, and compare fields or the order of the steps. Titles equal ids by
 * default, so an order can be read as a short string such as "axbc".
 */
import type { WorkoutStep } from '@/services/WorkoutApi'
import { testCourse as plan, testStep } from '../testCourses'
import { draftOf, mergeStepInput, type CourseDraft, type EditorStep } from './courseDraft'
import { mergeWithServer, mergeCourses } from './mergeCourses'

const step = (id: string, fields: Partial<WorkoutStep> = {}) => testStep({ id, title: id, ...fields })
const course = draftOf(plan([step('a'), step('b'), step('c')]))
/**
 * draftOf uses the id as the key, so copies of these steps still match the server's steps.
 */
const [a, b, c] = course.steps as [EditorStep, EditorStep, EditorStep]
const namesOf = ({ steps }: CourseDraft) => steps.map(({ title }) => title).join('')

// A field that differs from the base wins here; the others come from the server. That is why sets
// and durationSeconds can come from different sides.
test('changes from both devices are kept, even within the same step', () => {
  const mine = { ...course, title: '我的', steps: [{ ...a, sets: 3 }, b, c] }
  const theirs = plan([step('a', { durationSeconds: 60 }), step('b'), step('c')], { category: '拉伸' })
  const merged = mergeWithServer(theirs, mine, { course })
  expect(merged).toMatchObject({ title: '我的', category: '拉伸' })
  expect(merged.steps[0]).toMatchObject({ sets: 3, durationSeconds: 60 })
})

// In the last row the order was changed here, so c, b, a leads. The server's x follows c there and
// is therefore inserted after c. In the third row b is kept, because dropping it would lose the
// change made here.
test.each([
  ['one was added there', [a, b, c], [step('a'), step('x'), step('b'), step('c')], 'axbc'],
  ['one was taken out there', [a, b, c], [step('a'), step('c')], 'ac'],
  ['one was taken out there and changed here', [a, { ...b, sets: 2 }, c], [step('a'), step('c')], 'abc'],
  ['one was taken out here', [a, c], [step('a'), step('b'), step('c')], 'ac'],
  ['sorted there', [a, b, c], [step('c'), step('a'), step('b')], 'cab'],
  ['sorted here, one added there', [c, b, a], [step('a'), step('b'), step('c'), step('x')], 'cxba'],
])('%s', (_name, steps, theirs, expected) =>
  expect(namesOf(mergeWithServer(plan(theirs), { ...course, steps }, { course }))).toBe(expected),
)

test('a new step whose save got no response is not duplicated by the next save', () => {
  const { id: _id, ...input } = step('new')
  const unanswered = { ...course, steps: mergeStepInput(course.steps, null, input, { url: null, thumbnailUrl: null }) }
  const mine = { ...unanswered, steps: unanswered.steps.map((each) => ({ ...each, sets: 2 })) }
  // Same number of steps and same titles in the same order as the unanswered course, which is how
  // the merge recognises that the save arrived. The step n then gets the key of the local new
  // step.
  const theirs = plan([step('a'), step('b'), step('c'), step('n', { title: 'new' })])
  const merged = mergeWithServer(theirs, mine, { course, unanswered })
  expect(merged.steps.map(({ id, sets }) => `${id}${sets}`)).toEqual(['a2', 'b2', 'c2', 'n2'])
  // The user has made another change while the merged course was being saved.
  const typed = { ...mine, steps: mine.steps.map((each) => ({ ...each, sets: 5 })) }
  // The draft that was sent is now the base, so 5 counts as a change against 2, while the new step
  // still takes its id from the merged course.
  expect(mergeCourses(typed, mine, merged).steps.map(({ id, sets }) => `${id}${sets}`)).toEqual([
    'a5',
    'b5',
    'c5',
    'n5',
  ])
})

// Merging field by field could mix the two: a null thumbnail that doesn't differ from the base
// would be replaced by the other file's '/v.jpg'.
test('a demonstration that another device has replaced is taken over as a whole, even if its step was changed here', () => {
  const picture = { mediaFileId: 'p', mediaType: 'image', mediaUrl: '/p', mediaThumbnailUrl: null } as const
  const clip = { mediaFileId: 'v', mediaType: 'video', mediaUrl: '/v', mediaThumbnailUrl: '/v.jpg' } as const
  const mine = { ...course, steps: [{ ...a, ...picture }, { ...b, sets: 2 }, c] }
  const merged = mergeWithServer(plan([step('a', clip), step('b', clip), step('c')]), mine, { course })
  expect(merged.steps).toMatchObject([picture, { ...clip, sets: 2 }, { mediaFileId: undefined }])
})
