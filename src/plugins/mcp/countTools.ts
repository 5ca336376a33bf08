import type { McpProbeResult } from '@/services/McpServersApi'

export const countTools = ({ toolCount, tools }: McpProbeResult): number => toolCount ?? tools?.length ?? 0
