import { apiClient } from '@/core/http/apiClient'
import { ApiError } from '@/core/http/ApiError'
import { withLocalFallback } from '@/core/http/localFallback'
import { pathSegment } from '@/core/http/pathSegment'
import { typedApiClient, unwrapData } from '@/core/http/typedApiClient'
import { generateUuid } from '@/core/storage/generateUuid'
import { isLocalId } from '@/core/storage/localIds'
import { getCurrentUserId } from '@/localdata/currentUser'
import type { LocalDiary } from '@/localdata/db'
import { changing } from '@/localdata/queryCache/recordsChanged'
import { diaryRepository, toLocalDiary, type ServerDiary } from '@/localdata/repositories/diaryRepository'
import { newestFirst } from '@/localdata/repositories/LocalRepository'
import { dispatchGrowthAward, type GrowthReward } from './dispatchGrowthAward'
import {
  changeRecord,
  deleteRecord,
  listCopies,
  mustExist,
  pickGiven,
  readAndCopy,
  readRecord,
  showWaiting,
  writeRecord,
  type CallOptions,
  type WriteOptions,
} from './recordCalls'

/** Marks insights of the star graph: diaries that stand in no list of diaries. */
export const STAR_INSIGHT_TAG = '星图洞察'

export interface DiaryEntry extends ServerDiary {
  growthReward?: GrowthReward
}

export interface DiaryPage {
  data: DiaryEntry[]
  total: number
  page: number
  limit: number
  hasMore: boolean
}

export interface DiaryInput {
  /** Sent again with the same one, a diary is made only once. */
  clientId?: string
  content: string
  /** An id of this device stands for a photo that still waits for its upload. */
  imageIds?: string[]
  location?: string | null
  latitude?: number | null
  longitude?: number | null
  mood?: string | null
  time?: string | null
  date: string
  tags?: string[]
  relatedGoalIds?: string[]
}
export type DiaryPatch = Partial<Omit<DiaryInput, 'clientId'>>

const NOT_HERE = '本地缓存中不存在该日记'
const DAY_MS = 24 * 60 * 60 * 1000

export const DiariesApi = {
  getAll: (page?: number, limit?: number): Promise<DiaryEntry[]> =>
    withLocalFallback(
      async () => showUnsent(await diaryRepository.readServer(async () => (await getPage(page, limit)).data), page),
      async () => (await readCopies())?.filter(isNoInsight).map(fromLocalDiary),
    ),

  getPage: (page: number, limit: number): Promise<DiaryPage> =>
    withLocalFallback(
      async () => {
        let answer!: DiaryPage
        const ask = () => diaryRepository.readServer(async () => (answer = await getPage(page, limit)).data)
        const data = await showUnsent(await readAndCopy(diaryRepository, toLocalDiary, ask), page)
        return { ...answer, data, total: answer.total - (answer.data.length - data.length) }
      },
      () => DiariesApi.getCopiedPage(page, limit),
    ),

  /** As this device has them; nothing when it has never seen any. */
  async getCopiedPage(page: number, limit: number): Promise<DiaryPage | undefined> {
    const userId = getCurrentUserId()
    if (!userId) return undefined
    const offset = (page - 1) * limit
    const { rows, total } = await diaryRepository.getPage(userId, { offset, limit, without: STAR_INSIGHT_TAG })
    const isKnown = total || (await diaryRepository.count(userId)) || (await diaryRepository.hasDeleted())
    if (!isKnown) return undefined
    // In the server's order, and by the names that it gives them.
    rows.sort((one, other) => +other.date - +one.date || +other.createdAt - +one.createdAt)
    const data = rows.map((row) => ({ ...fromLocalDiary(row), id: row.serverId ?? row.id }))
    return { data, total, page, limit, hasMore: offset + limit < total }
  },

  async getByTag(tag: string, page = 1, limit = 20): Promise<DiaryPage> {
    const answer = unwrapData(
      await typedApiClient.GET<Partial<DiaryPage>>('/diaries', { params: { query: { page, limit, tag } } }),
    )
    return { data: [], total: 0, page, limit, hasMore: false, ...answer }
  },

  getToday: () => apiClient.get<DiaryEntry[]>('/diaries/today'),

  getById: (id: string): Promise<DiaryEntry> => DiariesApi.readDiary(id),

  /** As the server has it, whatever waits here. */
  getStored: async (serverId: string) => apiClient.get<DiaryEntry>(`/diaries/${pathSegment(serverId)}`),

  readDiary: (id: string): Promise<DiaryEntry> =>
    readRecord(diaryRepository, id, {
      request: (serverId) => DiariesApi.getStored(serverId),
      toRow: toLocalDiary,
      show: fromLocalDiary,
      refusal: new ApiError(NOT_HERE, 404, 'Not Found'),
    }),

  /** As this device has it, if it does. */
  async getCopy(id: string): Promise<DiaryEntry | undefined> {
    const row = await diaryRepository.find(id)
    return row && row.userId === getCurrentUserId() ? fromLocalDiary(row) : undefined
  },

  /** The diary of a day, as the server counts days, that was changed last on this device. */
  async getCachedByDate(date: string): Promise<DiaryEntry | null> {
    const userId = getCurrentUserId()
    if (!userId) return null
    const midnight = Date.parse(`${date.slice(0, 10)}T00:00:00Z`)
    const diaries = await diaryRepository.getByDateRange(userId, new Date(midnight), new Date(midnight + DAY_MS - 1))
    const latest = diaries.sort(newestFirst('updatedAt')).find(isNoInsight)
    return latest ? fromLocalDiary(latest) : null
  },

  async getPendingByDate(date: string): Promise<DiaryEntry | null> {
    const diary = await DiariesApi.getCachedByDate(date)
    return diary && (await diaryRepository.hasPendingCreate(diary.id)) ? diary : null
  },

  async create(input: DiaryInput, { serverOnly, isLocal, mayHaveArrived }: WriteOptions = {}): Promise<DiaryEntry> {
    if (serverOnly) return apiClient.post('/diaries', input)
    // When only the answer is lost, the diary is sent again later: its client id keeps it one.
    const body = { ...input, clientId: input.clientId ?? generateUuid() }
    const diary = await writeRecord<DiaryEntry, DiaryEntry>(
      diaryRepository,
      {
        send: () => apiClient.post('/diaries', body),
        store,
        writeLocal: () => createLocal(body),
        refusal: '未登录，无法离线创建日记',
      },
      { isLocal: isLocal || hasLocalImage(body), mayHaveArrived },
    )
    dispatchGrowthAward(diary.growthReward)
    return diary
  },

  async update(id: string, patch: DiaryPatch, { serverOnly, isLocal }: WriteOptions = {}): Promise<DiaryEntry> {
    const send = async (serverId: string) => apiClient.put<DiaryEntry>(`/diaries/${pathSegment(serverId)}`, patch)
    if (serverOnly) return send(id)
    return changeRecord(
      diaryRepository,
      id,
      { send, store, writeLocal: () => updateLocal(id, patch), refusal: NOT_HERE },
      { isLocal: isLocal || hasLocalImage(patch) },
    )
  },

  delete: (id: string, options?: CallOptions) =>
    deleteRecord(
      diaryRepository,
      id,
      async (serverId) => apiClient.delete(`/diaries/${pathSegment(serverId)}`),
      options,
    ),

  search: (q: string): Promise<DiaryEntry[]> =>
    withLocalFallback(
      () => diaryRepository.readServer(() => apiClient.get<DiaryEntry[]>('/diaries/search', { q })),
      async () => {
        const userId = getCurrentUserId()
        const found = userId ? (await diaryRepository.search(userId, q)).filter(isNoInsight) : []
        return found.length ? found.map(fromLocalDiary) : undefined
      },
    ),

  getHeatmap: (startDate: string, endDate: string) =>
    apiClient.get<{ date: string; count: number }[]>('/diaries/stats/heatmap', { startDate, endDate }),

  getTrash: () => apiClient.get<DiaryEntry[]>('/diaries/trash'),
  restore: async (id: string) => changing(apiClient.post<DiaryEntry>(`/diaries/${pathSegment(id)}/restore`), 'diaries'),
  permanentDelete: async (id: string) => apiClient.delete(`/diaries/${pathSegment(id)}/permanent`),
  emptyTrash: () => apiClient.delete('/diaries/trash/empty'),
}

const getPage = (page?: number, limit?: number) => apiClient.get<DiaryPage>('/diaries', { page, limit })

/** On the first page also the diaries that the server doesn't know yet. */
const showUnsent = (diaries: DiaryEntry[], page = 1): Promise<DiaryEntry[]> =>
  showWaiting(diaryRepository, diaries, {
    show: fromLocalDiary,
    isListed: isNoInsight,
    isMissing: (diary) => page === 1 && !diary.serverId,
  })

const isNoInsight = (diary: LocalDiary): boolean => !diary.tags?.includes(STAR_INSIGHT_TAG)
const hasLocalImage = ({ imageIds }: DiaryPatch): boolean => !!imageIds?.some(isLocalId)

const readCopies = () => listCopies(diaryRepository, diaryRepository.getByUserId, (diary) => diary)

const store = (diary: DiaryEntry, userId: string) => diaryRepository.importFromServer([toLocalDiary(diary, userId)])

async function findOwn(id: string): Promise<LocalDiary | undefined> {
  const diary = await diaryRepository.find(id)
  return diary && diary.userId === getCurrentUserId() ? diary : undefined
}

async function createLocal({ imageIds = [], date, ...fields }: DiaryInput): Promise<DiaryEntry> {
  const images = imageIds.filter(Boolean).map((id) => ({ id, url: '' }))
  return fromLocalDiary(await diaryRepository.create({ ...fields, images, date: new Date(date) }))
}

async function updateLocal(id: string, patch: DiaryPatch): Promise<DiaryEntry> {
  const { images } = mustExist(await findOwn(id), NOT_HERE)
  const changes = {
    ...pickGiven(patch, ['content', 'location', 'latitude', 'longitude', 'mood', 'time', 'tags', 'relatedGoalIds']),
    ...(patch.date && { date: new Date(patch.date) }),
    ...(patch.imageIds && {
      images: patch.imageIds.map((imageId) => images.find((image) => image.id === imageId) ?? { id: imageId, url: '' }),
    }),
  }
  return fromLocalDiary(mustExist(await diaryRepository.update(id, changes), NOT_HERE))
}

function fromLocalDiary(row: LocalDiary): DiaryEntry {
  const { id, clientId, content, time, mood, location, latitude, longitude, tags, fromDailyDiary, autoGenerated } = row
  return {
    id,
    clientId,
    content,
    date: row.date.toISOString(),
    time,
    mood,
    location,
    latitude,
    longitude,
    tags,
    images: row.images.map(({ id: imageId, url, thumbnailUrl, width, height, size, mimeType }) => ({
      id: imageId,
      url,
      thumbnailUrl,
      width,
      height,
      size,
      mimeType,
    })),
    fromDailyDiary,
    autoGenerated,
    relatedGoals: row.relatedGoalIds?.map((goalId) => ({ id: goalId, title: '' })),
    createdAt: row.createdAt.toISOString(),
    updatedAt: row.updatedAt.toISOString(),
  }
}
