import { isPcLayoutMode } from '@/core/platform/layoutMode'
import { useLayoutMode } from '@/ui/layout/useLayoutMode'

/** Whether settings pages are shown beside their common navigation. Never true on tablets, however wide they are. */
export const useSettingsCenter = (): boolean => isPcLayoutMode(useLayoutMode().mode)
