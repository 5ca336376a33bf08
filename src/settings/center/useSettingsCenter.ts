import { isPcLayoutMode } from '@/core/platform/layoutMode'
import { useLayoutMode } from '@/ui/layout/useLayoutMode'

/** Whether settings pages stand beside their common navigation. A tablet has none, however wide it is. */
export const useSettingsCenter = (): boolean => isPcLayoutMode(useLayoutMode().mode)
