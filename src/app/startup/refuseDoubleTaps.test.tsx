import { fireEvent } from '@testing-library/react'
import { refuseDoubleTaps } from './refuseDoubleTaps'

beforeAll(refuseDoubleTaps)

test.each([
  ['presses what lies somewhere else', 'touch', 60, 1, ['页面', '表单']],
  ['presses nothing in a sheet that the first half has opened', 'touch', 0, 1, ['页面']],
  ['of a mouse does neither', 'mouse', 0, 2, ['页面']],
  ['is none when a mouse has only clicked quickly', 'mouse', 0, 1, ['页面', '表单']],
])('the second half of a double tap %s', (_, pointerType, away, count, expected) => {
  document.body.innerHTML = '<button>页面</button><div role="dialog"><button>表单</button></div>'
  const pressed: string[] = []
  document.body.onclick = ({ target }) => void pressed.push((target as Element).textContent)
  for (const [index, button] of document.querySelectorAll('button').entries()) {
    fireEvent.pointerDown(button, { pointerType })
    fireEvent.click(button, { detail: index * (count - 1) + 1, clientX: index * away })
  }
  expect(pressed).toEqual(expected)
})
