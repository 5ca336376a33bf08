import { withSkillLock } from '@/growth/skills/withSkillLock'
import { registerMemoryPane } from '@/memory/memoryPanes'
import { registerPluginPages } from '@/plugins/core/pluginPageRegistry'
import { registerActionPane } from '@/records/planning/actionHub/actionPanes'
import type { FeatureBindings } from './FeatureBindings'
import { card, page, part, segment } from './lazyParts'

export const plugins: FeatureBindings = {
  pages: {
    '/app-connections': page(() => import('@/plugins/connections/AppConnectionsPage'), 'AppConnectionsPage'),
    '/p/[plugin]/[[...slug]]': page(() => import('@/plugins/core/PluginPageHost'), 'PluginRoutePage'),
    '/profile/plugins': page(() => import('@/plugins/switches/PluginSwitchesPage'), 'PluginSwitchesPage'),
  },
  cards: {
    finance: card(() => import('@/plugins/finance/FinanceCard'), 'FinanceCard'),
    habit: card(() => import('@/plugins/habits/HabitCard'), 'HabitCard'),
  },
  deviceTools: { create_user_skill: async () => (await import('@/plugins/skills/noteNewSkill')).noteNewSkill },
  cleaners: {
    白噪音组合: async (userId) => (await import('@/plugins/whiteNoise/useWhiteNoiseStore')).forgetWhiteNoise(userId),
  },
  hosts: [part(() => import('@/plugins/core/PluginSwitchesHost'), 'PluginSwitchesHost')],
  bind: () => {
    for (const [id, pages] of Object.entries(PLUGIN_PAGES)) registerPluginPages(id, pages)
    registerActionPane('habits', {
      Pane: withSkillLock(
        'habits',
        segment(() => import('@/plugins/habits/page/HabitsPane'), 'HabitsPane'),
        'segment',
      ),
      createLabel: '新建习惯',
    })
    registerMemoryPane('finance', {
      Pane: withSkillLock(
        'finance',
        segment(() => import('@/plugins/finance/day/DailyFinanceReport'), 'DailyFinanceReport'),
        'segment',
      ),
      Action: part(() => import('@/plugins/finance/day/AddBillButton'), 'AddBillButton'),
    })
  },
}

/**
 * The pages of each plug-in. The inner keys are the part of the URL after the plug-in's id, as in `pluginManifests.ts`.
 */
const PLUGIN_PAGES: Readonly<Record<string, Parameters<typeof registerPluginPages>[1]>> = {
  habits: { '': page(() => import('@/plugins/habits/page/HabitsPage'), 'HabitsPage') },
  finance: {
    '': page(() => import('@/plugins/finance/bills/FinanceBillsPage'), 'FinanceBillsPage'),
    create: page(() => import('@/plugins/finance/entry/FinanceEntryPage'), 'FinanceEntryPage'),
    detail: page(() => import('@/plugins/finance/entry/FinanceRecordDetailPage'), 'FinanceRecordDetailPage'),
    statistics: page(() => import('@/plugins/finance/statistics/FinanceStatisticsPage'), 'FinanceStatisticsPage'),
  },
  'white-noise': { '': page(() => import('@/plugins/whiteNoise/WhiteNoisePage'), 'WhiteNoisePage') },
  mcp: { '': page(() => import('@/plugins/mcp/McpServersPage'), 'McpServersPage') },
  'mcp-server': { '': page(() => import('@/plugins/keys/ApiKeyManager'), 'ApiKeyManager') },
  connectors: { '': page(() => import('@/plugins/connectors/ConnectorsPage'), 'ConnectorsPage') },
  'skill-packs': { '': page(() => import('@/plugins/skills/SkillPacksPage'), 'SkillPacksPage') },
  demo: {
    '': part(() => import('@/plugins/core/DemoPages'), 'DemoRootPage'),
    sub: part(() => import('@/plugins/core/DemoPages'), 'DemoSubPage'),
  },
}
