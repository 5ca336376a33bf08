/*
 * A centred spinner at full page height, shown until a page's component is registered.
 */
import { MIN_FULL_HEIGHT } from '@/ui/page/PageRoot'
import { Spinner } from '@/ui/page/Spinner'

export const PluginPageSpinner = () => (
  <div className={`grid place-items-center ${MIN_FULL_HEIGHT}`}>
    <Spinner className="text-muted-foreground" />
  </div>
)
