import { createSaveQueue } from './createSaveQueue'

let user: string
vi.mock('./currentUser', () => ({ getDataOwner: () => user }))
const signIn = (id: string) => (user = id)

/** A server that answers only when the test resolves or rejects the request. */
function slowServer() {
  const sent: string[] = []
  const answers: { resolve: () => void; reject: (failure: Error) => void }[] = []
  const saving = createSaveQueue((value: string) => {
    sent.push(value)
    return new Promise<void>((resolve, reject) => answers.push({ resolve, reject }))
  })
  return { ...saving, sent, answers }
}
const pause = () => new Promise((resolve) => setTimeout(resolve))

beforeEach(() => void signIn('a'))

test('saves run one at a time, only the newest waiting one is sent, and a failed one does not stop the next', async () => {
  const { save, settled, sent, answers } = slowServer()
  const first = save('1')
  await pause()
  const others = [save('2'), save('3')]
  await pause()
  expect(sent).toEqual(['1'])
  answers[0]!.reject(new Error('500'))
  await expect(first).rejects.toThrow('500')
  await pause()
  expect(sent).toEqual(['1', '3'])
  let isSettled = false
  const end = settled().then(() => (isSettled = true))
  await pause()
  expect(isSettled).toBe(false)
  answers[1]!.resolve()
  await Promise.all([...others, end])
})

test('after another user has signed in, waiting saves are dropped and new ones start at once', async () => {
  const { save, sent, answers } = slowServer()
  const before = [save('1')]
  await pause()
  before.push(save('2'))
  signIn('b')
  const own = save('3')
  await pause()
  expect(sent).toEqual(['1', '3'])
  answers.forEach(({ resolve }) => resolve())
  await Promise.all([...before, own])
  expect(sent).toEqual(['1', '3'])
})
