/*
 * Checks which requests the API services build, and how two helpers judge titles and
 * recommendations. A stubbed `fetch` adds each request to `sent` as one line of method, path and
 * string body, then replies with the text in `answer`, so the tests compare plain strings and need
 * no server. Both variables are shared by the tests and reset before each one; a test that needs
 * another reply sets `answer` before its call.
 */
import { AiApi } from './AiApi'
import { artifactAssetsApi } from './artifactAssetsApi'
import { DailyDigestApi, isAppRecommendation, stripTitleQuotes } from './DailyDigestApi'
import { GraphApi } from './GraphApi'
import { GroupsApi } from './GroupsApi'
import { HabitsApi } from './HabitsApi'
import { HealthApi } from './HealthApi'
import { memoriesApi } from './memoriesApi'
import { MilestonesApi } from './MilestonesApi'
import { NotesApi } from './NotesApi'
import { PublicSharesApi } from './PublicSharesApi'
import { SearchApi } from './SearchApi'
import { TagsApi } from './TagsApi'
import { TrackingApi } from './TrackingApi'
import { UploadApi } from './UploadApi'
import { UsersApi } from './UsersApi'
import { WechatAuthApi } from './WechatAuthApi'

const sent: string[] = []
let answer = '{}'

beforeEach(() => {
  sent.length = 0
  answer = '{}'
  vi.stubGlobal('fetch', async (url: string, { method = 'GET', body }: RequestInit = {}) => {
    // Drops everything up to the first /api, so /api/habits/h/check-in is recorded as
    // /habits/h/check-in.
    const path = url.replace(/^.*?\/api/, '')
    sent.push([method, path, ...(typeof body === 'string' ? [body] : [])].join(' '))
    // A response body can be read only once, so each call gets a new response.
    return new Response(answer)
  })
})

const services = {
  AiApi,
  artifactAssetsApi,
  DailyDigestApi,
  GraphApi,
  GroupsApi,
  HabitsApi,
  HealthApi,
  memoriesApi,
  MilestonesApi,
  NotesApi,
  PublicSharesApi,
  SearchApi,
  TagsApi,
  TrackingApi,
  UploadApi,
  UsersApi,
}

// Ids may come from links. Without escaping, each of the ids below would change the path of the request.
test.each(Object.entries(services))('%s escapes ids, so that they can’t change a path', async (_, service) => {
  for (const call of Object.values(service) as ((...ids: string[]) => unknown)[]) {
    for (const id of ['', '.', '..', 'a/stray', 'a?stray=1']) {
      const outcome = call(id, id, id) // Never throws: callers handle a rejected promise.
      // Rejections are ignored because only the requests that did go out matter here.
      await Promise.resolve(outcome).catch(() => undefined)
    }
  }
  // Without this, the loop below would pass even if no request had been sent.
  expect(sent.length).toBeGreaterThan(0)
  for (const request of sent) {
    const address = request.split(' ')[1]!
    expect(address).not.toMatch(/[/?]stray/)
    // Finds a path segment that is empty, one dot or two dots: an empty id that gives
    // /habits//check-in matches, and so does a path that ends with a slash.
    expect(address.split('?')[0]).not.toMatch(/\/\.{0,2}(\/|$)/)
  }
})

// The rows also fix what is left out: an empty description, the null for getMessages and page 0
// aren't sent, but an empty search query is, as q=.
test.each<[() => Promise<unknown>, string]>([
  [() => HabitsApi.checkIn('h'), 'POST /habits/h/check-in {"isMakeup":false}'],
  [() => HabitsApi.uncheck('h'), 'DELETE /habits/h/check-in'],
  [
    () => HabitsApi.create({ name: '早起', description: '', clientId: 'k' }),
    'POST /habits {"name":"早起","icon":"⭐","frequencyType":"daily","weeklyTarget":1,"reminderEnabled":false,"clientId":"k"}',
  ],
  [() => MilestonesApi.list(), 'GET /milestones?limit=50&offset=0'],
  [() => HealthApi.sync(), 'POST /health/sync {}'],
  [() => TrackingApi.confirmSuggestion('s', async () => undefined), 'POST /tracking/suggestions/s/confirm {}'],
  [() => TrackingApi.undoDecision('d'), 'POST /tracking/decisions/d/undo'],
  [() => TrackingApi.markBadgeSeen('goals'), 'POST /tracking/badge-seen {"key":"goals"}'],
  [() => SearchApi.searchByType({ type: 'note', query: '', page: 0 }), 'GET /search/by-type?type=note&q='],
  [() => SearchApi.getHeatmap(), 'GET /search/heatmap'],
  [() => GroupsApi.getMessages('g', null), 'GET /groups/g/messages?limit=30'],
  [() => AiApi.recommendTodos([], undefined, 'list'), 'POST /ai/recommend-todos {"answers":[],"mode":"list"}'],
  [() => WechatAuthApi.login('c'), 'GET /wechat/login?code=c&isMobile=false&isWeb=false'],
  [
    () => UsersApi.requestDeletion({ accountName: 'lan', password: 'p' }),
    'POST /users/me/delete-request {"confirm":true,"accountName":"lan","password":"p"}',
  ],
])('%s sends what the server expects', async (call, request) => {
  await call()
  expect(sent).toEqual([request])
})

// Zero is a real latitude and is sent, while the empty list and the false flag are left out. The
// context type assistant goes out as general.
test('a chat request has its options in the query string, but only those that are set', async () => {
  const options = { latitude: 0, imageFileIds: [], hasVoice: false, context: { type: 'assistant' } }
  await AiApi.chatStream('早 安', undefined, options).next()
  await AiApi.goalDiscovery().next()
  const context = encodeURIComponent('{"type":"general"}')
  expect(sent).toEqual([
    `GET /ai/chat/stream?content=%E6%97%A9+%E5%AE%89&context=${context}&latitude=0&adminInline=1`,
    'GET /ai/features/goal-discovery?',
  ])
})

test('if the server answers with a plain array, that is the whole chat history', async () => {
  answer = '[{"id":"m"}]'
  expect(await AiApi.getChatHistory()).toEqual({ messages: [{ id: 'm' }], nextCursor: null, hasMore: false })
})

// The marks are removed even inside a longer title, but stay if nothing else would be left or if
// two titles are quoted.
test.each([
  ['《三体》', '三体'],
  ['“《三体》读后感”', '三体读后感'],
  ['《》', '《》'],
  ['《甲》和《乙》', '《甲》和《乙》'],
  [undefined, ''],
])('the title %s reads %s', (title, text) => expect(stripTitleQuotes(title)).toBe(text))

// A given kind decides alone, so the article stays an article despite its store link; the link
// counts if kind is missing.
test.each([
  [{ kind: 'app' }, true],
  [{ kind: 'article', sourceUrl: 'https://apps.apple.com/cn/app/1' }, false],
  [{ sourceUrl: 'https://apps.apple.com/cn/app/1' }, true],
  [{ sourceUrl: 'APP STORE' }, true],
  [{}, false],
  [null, false],
])('%o is an app: %s', (pick, isApp) => expect(isAppRecommendation(pick)).toBe(isApp))
