import { createEvent, fireEvent } from '@testing-library/react'
import { refuseDoubleTaps } from './refuseDoubleTaps'

beforeAll(refuseDoubleTaps)

test.each([
  ['count if they are at another place', 'touch', 60, 1, ['页面', '表单', '删除']],
  ['are ignored in a sheet that the first one has opened', 'touch', 0, 1, ['页面']],
  ['are ignored if a mouse reports a double click', 'mouse', 0, 2, ['页面']],
  ['count if a mouse reports single clicks', 'mouse', 0, 1, ['页面', '表单', '删除']],
])('a quick second and third tap %s', (_, pointerType, away, count, expected) => {
  document.body.innerHTML = '<button>页面</button><div role="dialog"><button>表单</button><button>删除</button></div>'
  const pressed: string[] = []
  document.body.onclick = ({ target }) => void pressed.push((target as Element).textContent)
  for (const [index, button] of document.querySelectorAll('button').entries()) {
    fireEvent.pointerDown(button, { pointerType })
    fireEvent.click(button, { detail: index * (count - 1) + 1, clientX: index * away })
  }
  expect(pressed).toEqual(expected)
})

test('a double click does not close the sheet that it has opened', () => {
  document.body.innerHTML = '<button></button><div class="fixed bg-scrim"></div>'
  const [button, shade] = document.body.children
  const close = vi.fn()
  shade!.addEventListener('pointerdown', close)
  fireEvent.pointerDown(button!)
  fireEvent.click(button!, { detail: 1 })
  fireEvent.pointerDown(shade!)
  expect(close).not.toHaveBeenCalled()
})

test.each([
  ['is ignored if the next row has moved to its place', 200, true, '', ['删除一']],
  ['counts on a button beside the first one', 300, false, '', ['删除一', '删除二']],
  ['closes the next notice', 400, true, 'data-sonner-toast', ['删除一', '删除二']],
  ['turns a picker wheel further', 500, true, 'role="option"', ['删除一', '删除二']],
])('a second tap in a list %s', (_, clientX, isDeleted, kind, expected) => {
  document.body.innerHTML = `<button ${kind}>删除一</button><button ${kind}>删除二</button>`
  const [row, next] = document.body.children
  document.elementFromPoint = () => document.body.firstElementChild
  const pressed: string[] = []
  document.body.onclick = ({ target }) => {
    pressed.push((target as Element).textContent)
    if (isDeleted) (target as Element).remove()
  }
  for (const button of [row!, next!]) {
    fireEvent.pointerDown(button, { pointerType: 'touch' })
    fireEvent.click(button, { detail: 1, clientX })
  }
  expect(pressed).toEqual(expected)
})

test.each([
  ['deletes each row that moves to that place', 600, ['删除', '删除', '删除'], 2],
  ['does not stop what the first tap has started', 700, ['开始', '结束', '结束'], 1],
])('repeated tapping at one place %s', (_, clientX, names, expected) => {
  document.body.innerHTML = names.map((name) => `<button>${name}</button>`).join('')
  document.elementFromPoint = () => document.body.firstElementChild
  document.body.onclick = ({ target }) => (target as Element).remove()
  for (const timeStamp of [1000, 1250, 1500]) {
    const button = document.body.firstElementChild!
    const down = createEvent.pointerDown(button, { pointerType: 'touch' })
    fireEvent(button, Object.defineProperty(down, 'timeStamp', { value: timeStamp }))
    fireEvent.click(button, { detail: 1, clientX })
  }
  expect(names.length - document.body.childElementCount).toBe(expected)
})

test('quick taps on Back work on each page, but not on another button at the same place', () => {
  const pressed: string[] = []
  document.body.onclick = ({ target }) => void pressed.push((target as Element).textContent)
  for (const [index, name] of ['返回', '返回', '开始', '结束'].entries()) {
    document.body.innerHTML = `<button>${name}</button>`
    window.history.replaceState(null, '', `/${index}`)
    fireEvent.pointerDown(document.body.firstElementChild!, { pointerType: 'touch' })
    fireEvent.click(document.body.firstElementChild!, { detail: 1, clientX: 99 })
  }
  expect(pressed).toEqual(['返回', '返回'])
})
