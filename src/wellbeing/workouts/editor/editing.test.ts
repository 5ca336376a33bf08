/*
 * Checks the course editor's conversions without rendering anything: plan to draft and back, step
 * to form values and back, the summary texts, and the geometry of the cover crop. The draft tests
 * open a plan with draftOf, change the draft and look at what the save or the merge of a server
 * answer makes of it. The crop tests start from firstFraming and zoomTo and share one window size.
 */
import { testCourse as plan, testStep as step } from '../testCourses'
import {
  describeStep,
  draftOf,
  inputOf,
  mergeStepInput,
  plannedSecondsOf,
  summarizePlanSettings,
  takePictures,
  takeSaved,
} from './courseDraft'
import { cropOf, firstFraming, windowOf, zoomTo } from './settings/cropFrame'
import { buildStepInput, formOf, NO_MEDIA } from './step/stepForm'

const NO_ADDRESSES = { url: null, thumbnailUrl: null }

// Steps are matched by key, not by position, because the user may sort them while the save runs.
// The new step was sent second, so it takes the second saved id, b, although the reversal has
// moved it to the front.
test('after a save a new step gets its id, and later changes are kept', () => {
  const opened = draftOf(plan([step({ id: 'a' })]))
  const { id: _id, ...added } = step({ title: '新的' })
  const sent = { ...opened, steps: mergeStepInput(opened.steps, null, added, NO_ADDRESSES) }
  const typed = { ...sent, title: '改了名', coverFileId: 'own', steps: [...sent.steps].reverse() }
  const saved = takeSaved(typed, sent, plan([step({ id: 'a' }), step({ id: 'b' })]))
  expect(saved).toMatchObject({ title: '改了名', coverFileId: 'own' })
  expect(saved.steps.map(({ id }) => id)).toEqual(['b', 'a'])
})

test('the next save does not remove a picture that the server is still generating', () => {
  const drawing = plan([step({ id: 'a' })], { illustrationPendingStepIds: ['a'] })
  const draft = draftOf(drawing)
  expect(inputOf(draft).steps[0]).not.toHaveProperty('mediaFileId')
  const drawn = plan([step({ id: 'a', mediaFileId: 'f', mediaType: 'image' })])
  expect(inputOf(takePictures(draft, drawn)).steps[0]!.mediaFileId).toBe('f')
  // A file chosen here while the server was still drawing wins over the finished picture.
  const own = { ...draft, steps: [{ ...draft.steps[0]!, mediaFileId: 'mine' }] }
  expect(inputOf(takePictures(own, drawn)).steps[0]!.mediaFileId).toBe('mine')
})

test('the planned time does not include rests', () => {
  // Each set counts work plus preparation. The second step has 15 × 3 = 45 seconds of work and 3
  // of preparation, so two sets make 96.
  const both = [step({ sets: 3 }), step({ type: 'reps', reps: 15, durationSeconds: 3, sets: 2 })]
  expect(both.map((each) => plannedSecondsOf([each]))).toEqual([99, 96])
})

// 90 seconds split into 1 minute and a remainder of 30. At 120 the remainder is 0, so the seconds
// are left out.
test.each([
  [{ durationSeconds: 90, sets: 3, mediaFileId: 'f' }, '1分30秒 × 3组 · 有示范'],
  [{ durationSeconds: 120 }, '2分'],
  [{ type: 'reps' as const, reps: 12, durationSeconds: 4 }, '12个（每4秒）'],
])('%j is described as %j', (fields, text) => expect(describeStep(step(fields))).toBe(text))

// The reward in the second row stays out of the text because rewards are switched off there.
test.each([
  [{}, false, '分类 · 休息 · 封面 · 音乐'],
  [{ category: ' 拉伸 ', restSeconds: 20, rewardItemId: 'r' }, false, '拉伸 · 休息 20s'],
  [{ rewardItemId: 'r' }, true, '已设奖励'],
  // The picture was deleted from the album.
  [{ coverFileId: 'c' }, false, '分类 · 休息 · 封面 · 音乐'],
])('the summary of the settings %j', (fields, hasRewards, text) =>
  expect(summarizePlanSettings({ ...draftOf(plan([])), ...fields }, hasRewards)).toBe(text),
)

// A duration of 0 falls back to 30 seconds. In a step of type reps the duration is the time of one
// repetition, so it goes to repSeconds and leaves minutes and seconds at their defaults.
test.each([
  [undefined, { minutes: 0, seconds: 30, sets: 1, restSeconds: 20, reps: 15, repSeconds: 3 }],
  [{ durationSeconds: 90 }, { minutes: 1, seconds: 30 }],
  [{ durationSeconds: 120 }, { minutes: 2, seconds: 0 }],
  [{ durationSeconds: 0 }, { minutes: 0, seconds: 30 }],
  [
    { type: 'reps' as const, reps: 8, durationSeconds: 5 },
    { minutes: 0, seconds: 30, reps: 8, repSeconds: 5 },
  ],
])('the form values of the step %j', (fields, expected) => {
  const edited = fields && { ...step(fields), key: 'k', mediaUrl: null, mediaThumbnailUrl: null }
  expect(formOf(edited, 20)).toMatchObject(expected)
})

// The form holds values for both types at once. A timed step drops the 8 repetitions and takes its
// 30 seconds from the minutes and seconds, not from repSeconds.
test('the saved step contains only the fields of its type', () => {
  const form = { ...formOf(undefined, 20), title: ' 蹲 ', reps: 8, repSeconds: 5 }
  expect(buildStepInput(form, NO_MEDIA, null)).toMatchObject({
    title: '蹲',
    reps: null,
    durationSeconds: 30,
    instruction: null,
  })
  expect(buildStepInput({ ...form, type: 'reps' }, NO_MEDIA, null)).toMatchObject({ reps: 8, durationSeconds: 5 })
})

// The crop window is 174.94 px high. The browser would report 175, which would distort the cover.
const VIEW = windowOf(311)
// The output is at most 1280 wide and a small image is not enlarged. The zoom of 9 is limited to
// 4: 4000 / 4 = 1000 wide, and 562.5 high is rounded to 563.
test.each([
  [{ width: 4000, height: 3000 }, 1, [1280, 720]],
  [{ width: 800, height: 600 }, 1, [800, 450]],
  [{ width: 4000, height: 3000 }, 9, [1000, 563]],
])('the cropped cover for an image of %j, zoomed %i times', (image, zoom, size) => {
  const first = firstFraming(image, VIEW)
  const { outWidth, outHeight, ...crop } = cropOf(
    zoomTo(first, first.scale * zoom, { x: VIEW.width / 2, y: VIEW.height / 2 }, image, VIEW),
    image,
    VIEW,
  )
  expect([outWidth, outHeight]).toEqual(size)
  // Equal margins on both sides mean that the crop is centred. Unzoomed, 4000 × 3000 gives a
  // height of 2250 with 375 above and below.
  expect(crop.x * 2 + crop.width).toBeCloseTo(image.width)
  expect(crop.y * 2 + crop.height).toBeCloseTo(image.height)
})

test('zooming keeps the point under the cursor in place', () => {
  const image = { width: 4000, height: 3000 }
  const before = firstFraming(image, VIEW)
  const anchor = { x: 200, y: 60 }
  const after = zoomTo(before, before.scale * 2, anchor, image, VIEW)
  // Turns the cursor's place in the window into a place in the image by undoing the offset first
  // and then the scale.
  const under = ({ scale, offset }: typeof before) => [(anchor.x - offset.x) / scale, (anchor.y - offset.y) / scale]
  under(after).forEach((place, axis) => expect(place).toBeCloseTo(under(before)[axis]!))
})
