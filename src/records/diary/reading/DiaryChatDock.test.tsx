import { fireEvent, render, screen } from '@testing-library/react'
import { DiaryChatDock } from './DiaryChatDock'
import type { DiaryDetail } from './useDiaryDetail'

test('a question being written stays when a diary written offline gets its server id', async () => {
  const dock = (id: string) => (
    <DiaryChatDock isInline diary={{ id, clientId: 'c1', content: '江面起了雾' } as DiaryDetail} />
  )
  const { rerender } = render(dock('local_u1_c1'))
  const field = await screen.findByRole<HTMLTextAreaElement>('textbox')
  fireEvent.change(field, { target: { value: '我那天怎么了？' } })
  rerender(dock('d1'))
  expect(screen.getByRole<HTMLTextAreaElement>('textbox').value).toBe('我那天怎么了？')
})
