import { render, screen } from '@testing-library/react'
import { signInTo } from '@/core/session/testSession'
import { DiariesApi } from '@/services/DiariesApi'
import { GraphApi } from '@/services/GraphApi'
import { createTestServer } from '../../../server/testServer'
import { StarEvidenceList } from './StarEvidenceList'

test('the records of a star stay visible while they are loaded again after a change', async () => {
  const server = createTestServer()
  await signInTo(server)
  await DiariesApi.create({ content: '和阿宁去江边。', date: '2026-03-05' })
  const { nodes } = await GraphApi.getVisualization()
  render(<StarEvidenceList starId={nodes.find(({ name }) => name === '阿宁')!.id} />)
  await screen.findByText('和阿宁去江边。')
  const hidden = vi.fn()
  const observer = new MutationObserver(() => screen.queryByText('和阿宁去江边。') || hidden())
  observer.observe(document.body, { childList: true, subtree: true })
  await DiariesApi.create({ content: '和阿宁去爬山。', date: '2026-03-06' })
  await screen.findByText('和阿宁去爬山。')
  expect(hidden).not.toHaveBeenCalled()
  observer.disconnect()
})
