import { fireEvent, render, screen, waitFor } from '@testing-library/react'
import { signInTo } from '@/core/session/testSession'
import { ProjectsApi } from '@/services/ProjectsApi'
import { cloudPcOf } from '../../../server/cloudtasks/cloudPc'
import { setUpDisk } from '../../../server/cloudtasks/disk'
import { createTestServer } from '../../../server/testServer'
import { CloudPcPanel } from './CloudPcPanel'

test('the old value can be chosen again when the response to saving the new one was lost', async () => {
  const server = createTestServer()
  const { id } = await signInTo(server)
  cloudPcOf(server.world, id, Date.now() - 60_000).start()
  render(<CloudPcPanel isActive />)
  const choose = async (time: RegExp) => {
    fireEvent.click(await screen.findByRole('button', { name: /设置自动关机时间，当前空闲 3 分钟/ }))
    fireEvent.click(screen.getByRole('radio', { name: time }))
  }
  const stored = async () => (await ProjectsApi.cloudPc()).settings?.idleStopMinutes
  server.fail({ path: '/cloud-pc/settings', drop: true, applied: true, times: 2 })
  await choose(/^30 分钟/)
  await screen.findByText(/可能已经完成/)
  expect(await stored()).toBe(30)
  await choose(/^3 分钟/)
  await waitFor(async () => expect(await stored()).toBe(3))
})

test('the next larger size is preselected when the sheet for expanding the disk opens', async () => {
  const server = createTestServer()
  const { id } = await signInTo(server)
  setUpDisk(server.world, id, { sizeGb: 50, acceptDiskPolicy: true })
  render(<CloudPcPanel isActive />)
  fireEvent.click(await screen.findByRole('button', { name: '扩容' }))
  expect(await screen.findByRole('button', { name: /^100GB/, pressed: true })).toBeTruthy()
})
