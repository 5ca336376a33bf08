import { act, renderHook, waitFor } from '@testing-library/react'
import { apiClient } from '@/core/http/apiClient'
import { networkStatusMonitor } from '@/core/link/networkStatusMonitor'
import { ProjectConversationApi } from '@/services/ProjectConversationApi'
import { ProjectsApi, type Project } from '@/services/ProjectsApi'
import { useProjectTasks } from './list/useProjectTasks'
import { useProject, useProjectsEnvironment } from './useProjects'

const project: Project = { id: 'a', name: '首页改版', createdAt: '', taskCount: 0, activeTaskCount: 0 }

beforeEach(() => localStorage.setItem('userId', 'ann'))
afterEach(() => vi.restoreAllMocks())

test('a project that was opened before also opens offline, unless it was deleted', async () => {
  vi.spyOn(ProjectsApi, 'get').mockResolvedValue(project)
  vi.spyOn(apiClient, 'delete').mockResolvedValue({})
  const first = renderHook(() => useProject('a'))
  await waitFor(() => expect(first.result.current.data).toEqual(project))
  first.unmount()
  const link = vi.spyOn(networkStatusMonitor, 'canRequest').mockReturnValue(false)
  const again = renderHook(() => useProject('a'))
  await waitFor(() => expect(again.result.current.data).toEqual(project))
  again.unmount()

  link.mockReturnValue(true)
  await ProjectsApi.remove('a', { confirm: true })
  link.mockReturnValue(false)
  const { result } = renderHook(() => useProject('a'))
  await waitFor(() => expect(result.current.isInitialLoading).toBe(false))
  expect(result.current.data).toBeUndefined()
})

test('if the server fails, the last usage figures of the cloud PC stay', async () => {
  vi.useFakeTimers()
  const ask = vi
    .spyOn(ProjectsApi, 'environment')
    .mockResolvedValueOnce({ online: true })
    .mockRejectedValue(new Error())
  const { result, unmount } = renderHook(() => useProjectsEnvironment())
  await act(() => vi.advanceTimersByTimeAsync(20_000))
  expect(ask).toHaveBeenCalledTimes(2)
  expect(result.current).toEqual({ online: true })
  unmount()
  vi.useRealTimers()
})

test('the task list keeps its conversations while the user is on another page', async () => {
  const conversation = {
    id: 'b',
    projectId: 'a',
    title: '',
    status: 'idle',
    latestTurnAt: null,
    latestTurn: null,
  } as const
  vi.spyOn(ProjectsApi, 'list').mockResolvedValue([{ ...project, taskCount: 1 }])
  vi.spyOn(ProjectConversationApi, 'list').mockResolvedValue([conversation])
  const { result, rerender } = renderHook(useProjectTasks, { initialProps: true })
  await waitFor(() => expect(result.current.tasks).toHaveLength(1))
  rerender(false)
  expect(result.current.tasks).toHaveLength(1)
})
