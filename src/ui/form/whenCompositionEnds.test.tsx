import { whenCompositionEnds } from './whenCompositionEnds'
test('the wait ends if the field is removed during a composition', async () => {
  const field = document.body.appendChild(document.createElement('textarea'))
  field.focus()
  field.dispatchEvent(new Event('compositionstart', { bubbles: true }))
  const done = whenCompositionEnds()
  field.remove()
  expect(await Promise.race([done.then(() => 'ended'), new Promise((r) => setTimeout(() => r('hangs'), 500))])).toBe(
    'ended',
  )
})
