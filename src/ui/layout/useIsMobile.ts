import { PHONE_MAX_WIDTH } from '@/core/platform/layoutMode'
import { useLayoutPart } from './useLayoutMode'

/** Whether the window is as narrow as a phone. */
export const useIsMobile = (): boolean => useLayoutPart(({ width }) => width <= PHONE_MAX_WIDTH)
