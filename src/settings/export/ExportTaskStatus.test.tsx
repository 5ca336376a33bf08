import { render, screen } from '@testing-library/react'
import { exportApi, type ExportTask } from './exportApi'
import { ExportTaskStatus } from './ExportTaskStatus'

test('an archive that has not begun yet is asked for again', async () => {
  const answers: ExportTask['status'][] = ['pending', 'processing', 'completed']
  vi.useFakeTimers({ shouldAdvanceTime: true, advanceTimeDelta: 200 })
  vi.spyOn(exportApi, 'getTaskStatus').mockImplementation(async (id) => ({ id, status: answers.shift()! }))
  render(<ExportTaskStatus taskId="t1" onBack={vi.fn()} onRetry={vi.fn()} />)
  await screen.findByText('准备中')
  await vi.advanceTimersByTimeAsync(10_000)
  expect(answers).toEqual([])
  vi.useRealTimers()
})
