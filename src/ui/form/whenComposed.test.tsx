import { whenComposed } from './whenComposed'
test('a field taken away while it composes holds nobody up', async () => {
  const field = document.body.appendChild(document.createElement('textarea'))
  field.focus()
  field.dispatchEvent(new Event('compositionstart', { bubbles: true }))
  const done = whenComposed()
  field.remove()
  expect(await Promise.race([done.then(() => 'ended'), new Promise((r) => setTimeout(() => r('hangs'), 500))])).toBe(
    'ended',
  )
})
