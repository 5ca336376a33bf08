/*
 * Renders `RecordFrame` once for each state of a query and checks the text, the title and the
 * buttons that the user gets. Each case overrides parts of a shared base query, and the network
 * monitor simulates being offline.
 */
import { fireEvent, render, screen } from '@testing-library/react'
import { ApiError } from '@/core/http/ApiError'
import { networkStatusMonitor } from '@/core/link/networkStatusMonitor'
import { VelmorineDiary } from '@/ui/icons/brandIcons'
import { RecordFrame } from './RecordFrame'

const refresh = vi.fn()
const goBack = vi.fn()
/**
 * By itself this is a query that was never requested: no data, no error and nothing running.
 */
const query = { data: undefined, isInitialLoading: false, isRefreshing: false, error: null, refresh }

interface State {
  data?: string
  isInitialLoading?: boolean
  isRefreshing?: boolean
  error?: Error
  isOffline?: boolean
}

beforeEach(() => history.pushState({}, '', '/diary-detail?id=1'))
// The monitor outlives a single case, so the offline state has to be undone for the next one.
afterEach(() => networkStatusMonitor.holdOffline(false))

// The last column lists the labels of buttons with text. A 502 offers a retry, while a 404 or no
// error at all counts as a missing record and offers only the way back. Cached data wins over an
// error.
test.each<[string, State, string, string[]]>([
  ['loading', { isInitialLoading: true }, '加载中', []],
  ['refused by a failing server', { error: new ApiError('', 502) }, '日记加载失败', ['返回', '重新加载']],
  ['requested again', { error: new ApiError('', 502), isRefreshing: true }, '加载中', []],
  ['deleted', { error: new ApiError('', 404) }, '日记不存在', ['返回']],
  ['never requested', {}, '日记不存在', ['返回']],
  ['not available offline', { isOffline: true }, '联网后打开过一次，断网也能查看', ['返回']],
  ['shown although its refresh failed', { data: '看海', error: new ApiError('', 502) }, '看海', []],
])('title and back button are shown while the record is %s', (_, { isOffline = false, ...state }, text, buttons) => {
  networkStatusMonitor.holdOffline(isOffline)
  render(
    <RecordFrame<string>
      title="日记"
      onBack={goBack}
      query={{ ...query, ...state }}
      loading="加载中"
      failed="日记加载失败"
      offline={{ description: '联网后打开过一次，断网也能查看' }}
      icon={VelmorineDiary}
      gone="日记不存在"
    >
      {(diary) => diary}
    </RecordFrame>,
  )
  screen.getByText(text)
  // `getByText` throws on two matches, so this also proves that the phone and desktop headers
  // don't both show the title.
  screen.getByText('日记')
  screen.getByLabelText('返回')
  // The header's back button has only an icon. Its empty text becomes an empty array, which
  // `flatMap` drops.
  expect(screen.getAllByRole('button').flatMap(({ textContent }) => textContent || [])).toEqual(buttons)
  if (buttons.includes('重新加载')) {
    fireEvent.click(screen.getByText('重新加载'))
    expect(refresh).toHaveBeenCalledWith({ force: true })
  }
})
