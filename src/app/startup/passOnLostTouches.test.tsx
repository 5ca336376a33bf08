import { fireEvent } from '@testing-library/react'
import { passOnLostTouches } from './passOnLostTouches'

test('whoever follows a finger hears once that it leaves, also when what it came down on has gone meanwhile', () => {
  passOnLostTouches()
  document.body.innerHTML = '<main><div><p>加载中</p></div></main>'
  const heard = vi.fn()
  document
    .querySelector('main')!
    .addEventListener('touchend', ({ changedTouches }) => heard(changedTouches[0]!.clientX))
  const placeholder = document.querySelector('p')!
  const touch = (clientX: number) => {
    fireEvent.touchStart(placeholder, { touches: [{ clientX }] })
    if (clientX === 2) placeholder.parentElement!.remove()
    fireEvent.touchEnd(placeholder, { changedTouches: [{ clientX }] })
  }
  touch(1)
  touch(2)
  expect(heard.mock.calls).toEqual([[1], [2]])
})
