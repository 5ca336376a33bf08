import { render, screen } from '@testing-library/react'
import { exportApi, type ExportTask } from './exportApi'
import { ExportTaskStatus } from './ExportTaskStatus'

test('an unfinished export is polled until it is completed or deleted', async () => {
  const answers: ExportTask['status'][] = ['pending', 'processing', 'deleted', 'processing']
  const over = vi.fn()
  vi.useFakeTimers({ shouldAdvanceTime: true, advanceTimeDelta: 200 })
  vi.spyOn(exportApi, 'getTaskStatus').mockImplementation(async (id) => ({ id, status: answers.shift()! }))
  render(<ExportTaskStatus taskId="t1" onBack={vi.fn()} onOver={over} />)
  await screen.findByText('准备中')
  await vi.advanceTimersByTimeAsync(10_000)
  expect([answers, over.mock.calls.length]).toEqual([['processing'], 1])
  vi.useRealTimers()
})
