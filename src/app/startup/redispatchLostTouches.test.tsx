import { fireEvent } from '@testing-library/react'
import { redispatchLostTouches } from './redispatchLostTouches'

test('touch listeners get each event once and can cancel it, even if the touched element was removed', () => {
  redispatchLostTouches()
  document.body.innerHTML = '<main><div><p>加载中</p></div></main>'
  const heard = vi.fn()
  document.querySelector('main')!.addEventListener('touchend', (event) => {
    heard(event.changedTouches[0]!.clientX)
    event.preventDefault()
  })
  const placeholder = document.querySelector('p')!
  const touch = (clientX: number) => {
    fireEvent.touchStart(placeholder, { touches: [{ clientX }] })
    if (clientX === 2) placeholder.parentElement!.remove()
    return fireEvent.touchEnd(placeholder, { changedTouches: [{ clientX }] })
  }
  expect([touch(1), touch(2)]).toEqual([false, false])
  expect(heard.mock.calls).toEqual([[1], [2]])
})
