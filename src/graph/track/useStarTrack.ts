import { toast } from 'sonner'
import { outcomeText } from '@/core/http/UnknownOutcome'
import { appLogger } from '@/core/log/appLogger'
import { failureText } from '@/core/log/networkFailures'
import { recordsChanged } from '@/localdata/queryCache/recordsChanged'
import { useLocalFirstQuery } from '@/localdata/queryCache/useLocalFirstQuery'
import { MilestonesApi } from '@/services/MilestonesApi'
import { useBusy } from '@/ui/form/useBusy'

const MAX_MILESTONES = 100
/** The server may respond before it has created all milestones. So the list is only loaded again after this time. */
const DISTILLING_MS = 8000
/**
 * After a deletion, the next milestone moves under the finger. The buttons are disabled for this time, so that a double
 * tap deletes only one.
 */
const DOUBLE_TAP_MS = 400

const passing = (ms: number) => new Promise((resolve) => setTimeout(resolve, ms))

export function useStarTrack() {
  const { data, isInitialLoading, isRefreshing, refresh } = useLocalFirstQuery({
    key: ['milestones', 'list'],
    schema: 1,
    fetcher: () => MilestonesApi.list(MAX_MILESTONES),
  })
  const distilling = useBusy()
  const removing = useBusy()
  return {
    track: data,
    /** The milestones could not be loaded, or the device is offline and has no copy. */
    hasFailed: !data && !isInitialLoading && !isRefreshing,
    retry: () => void refresh({ force: true }),
    isDistilling: distilling.isBusy,
    distil: () =>
      distilling.run(async () => {
        await MilestonesApi.generate()
        await passing(DISTILLING_MS)
        recordsChanged('milestones')
      }),
    isRemoving: removing.isBusy,
    remove: (id: string) =>
      removing.run(async () => {
        try {
          await MilestonesApi.remove(id)
        } catch (failure) {
          appLogger.error('[Milestone] Failed to delete', { error: failureText(failure) })
          toast.error(outcomeText(failure, '删除失败，请重试'))
        }
        await passing(DOUBLE_TAP_MS)
      }),
  }
}
