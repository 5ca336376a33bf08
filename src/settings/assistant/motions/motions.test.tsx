import { fireEvent, render, screen } from '@testing-library/react'
import { CompanionMotionsPage } from './CompanionMotionsPage'

const press = (name: string | RegExp) => fireEvent.click(screen.getByRole('button', { name }))
const caption = () => screen.getByText(/ · /).textContent

test('motions of the default companion are not offered for the others', () => {
  Element.prototype.scrollIntoView = () => undefined
  render(<CompanionMotionsPage />)
  expect(caption()).toBe('岚汐 · 待机')
  press(/^工作中/)
  expect(caption()).toBe('岚汐 · 工作中')
  press('熊猫')
  expect(caption()).toBe('熊猫 · 待机')
  expect(screen.queryByRole('button', { name: /^工作中/ })).toBeNull()
  press('停止')
  expect(screen.getByRole<HTMLButtonElement>('button', { name: '停止' }).disabled).toBe(true)
  press('播放')
  expect(screen.getByRole('button', { name: '重播' })).toBeTruthy()
})
