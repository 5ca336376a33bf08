import { AT_LEAST_FULL_HEIGHT } from '@/ui/page/PageRoot'
import { Spinner } from '@/ui/page/Spinner'

/** In place of a page that is still to come. */
export const PluginPageSpinner = () => (
  <div className={`grid place-items-center ${AT_LEAST_FULL_HEIGHT}`}>
    <Spinner className="text-muted-foreground" />
  </div>
)
