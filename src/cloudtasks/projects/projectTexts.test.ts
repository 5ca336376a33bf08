import type { Project } from '@/services/ProjectsApi'
import {
  formatCpuUsage,
  formatLatestTaskTime,
  formatMemoryUsage,
  formatNetworkUsage,
  formatProjectCounts,
  formatRepoLabel,
  formatStorageUsage,
  isValidProjectName,
  pickDefaultProject,
} from './projectTexts'

const project = (fields: Partial<Project>): Project => ({
  id: '',
  name: '',
  createdAt: '',
  taskCount: 3,
  activeTaskCount: 0,
  ...fields,
})
const GB = 1024 ** 3

test.each([
  [formatProjectCounts(project({})), '3 个项目会话'],
  [formatProjectCounts(project({ activeTaskCount: 2 })), '3 个项目会话 · 进行中 2'],
  [formatLatestTaskTime('neulich', '2026-03-05'), '还没有任务'],
  [formatRepoLabel('https://www.github.com/lan/xi.git'), 'lan/xi'],
  [formatRepoLabel('git@github.com:lan/xi'), 'lan/xi'],
  [formatRepoLabel('https://example.com/xi/'), 'https://example.com/xi'],
  [formatStorageUsage({ storage: { totalBytes: 20 * GB, usedBytes: -1 } }), '20.00 GB'],
  [formatStorageUsage({ storage: { usedBytes: GB } }), '—'],
  [formatCpuUsage({ cpu: { usagePct: 37.5, cores: 4, freqMhz: 2400 } }), '38% · 4 核 · 2.4 GHz'],
  [formatCpuUsage({ cpu: { cores: 0, freqMhz: 800 } }), '800 MHz'],
  [formatCpuUsage({ cpu: {} }), '—'],
  [formatMemoryUsage({ memory: { usedPct: 61.2 } }), '61%'],
  [formatMemoryUsage({ memory: { usedBytes: GB, totalBytes: 2 * GB } }), '已用 1.00 GB / 2.00 GB'],
  [formatNetworkUsage({ network: { rxBps: 2048, txBps: null } }), '收 2.0 KB/s · 发 —'],
  [formatNetworkUsage({ network: { rxBps: null, txBps: null } }), '—'],
])('%s', (text, expected) => expect(text).toBe(expected))

test('a project name has up to 30 characters, and an emoji counts as one', () => {
  expect(['🌊'.repeat(30), '🌊'.repeat(31), '  '].map(isValidProjectName)).toEqual([true, false, false])
})

test('a new conversation starts in the project in which the user worked last', () => {
  const [plain, usual] = [project({ id: 'a' }), project({ id: 'b', isDefault: true })]
  const worked = ['2026-03-01', '2026-03-09', '2026-03-09'].map((lastTaskAt, at) =>
    project({ id: `${at}`, lastTaskAt }),
  )
  expect(pickDefaultProject([plain, usual, ...worked])?.id).toBe('1')
  expect(pickDefaultProject([plain, usual])).toBe(usual)
  expect(pickDefaultProject([plain])).toBe(plain)
  expect(pickDefaultProject([])).toBeUndefined()
})
