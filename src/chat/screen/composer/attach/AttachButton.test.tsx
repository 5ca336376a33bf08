import { act, fireEvent, render, screen } from '@testing-library/react'
import { Camera } from 'lucide-react'
import { AttachButton } from './AttachButton'

test('a press that begins before the menu is loaded opens the menu', async () => {
  const items = [{ id: 'camera', label: '拍摄', icon: Camera, run: () => undefined }]
  render(<AttachButton items={items} disabled={false} />)
  const pressed = screen.getByRole('button', { name: '添加附件' })
  await act(async () => {
    await import('./AttachMenu')
  })
  fireEvent.click(pressed)
  expect(await screen.findByRole('menuitem', { name: '拍摄' })).toBeTruthy()
})
