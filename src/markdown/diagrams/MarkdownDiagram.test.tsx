import { act, render, screen } from '@testing-library/react'
import { networkStatusMonitor } from '@/core/link/networkStatusMonitor'
import { appLogger } from '@/core/log/appLogger'
import * as drawing from './drawDiagram'
import { MarkdownDiagram } from './MarkdownDiagram'

test('a diagram whose drawing library could not be loaded is drawn when the server is back', async () => {
  vi.spyOn(appLogger, 'warn').mockReturnValue(undefined)
  const missing = new TypeError('Failed to fetch dynamically imported module')
  vi.spyOn(drawing, 'drawDiagram').mockRejectedValueOnce(missing).mockResolvedValue('<svg><text>早</text></svg>')
  act(() => networkStatusMonitor.holdOffline(true))
  render(<MarkdownDiagram code="graph TD" />)
  await screen.findByText('图表渲染失败，已按源码展示')
  act(() => networkStatusMonitor.holdOffline(false))
  expect(await screen.findByText('早')).toBeTruthy()
})
