import { PageContainer } from '@/ui/page/PageContainer'
import { PageLayout } from '@/ui/page/PageLayout'
import type { PluginPageProps } from './pluginPageRegistry'

/** Test pages which show that addresses below "/p/" also work in a static build. */
export const DemoRootPage = ({ slug }: PluginPageProps) => <DemoPage heading="插件根页" slug={slug} />
export const DemoSubPage = ({ slug }: PluginPageProps) => <DemoPage heading="插件子页" slug={slug} />

const DemoPage = ({ heading, slug }: PluginPageProps & { heading: string }) => (
  <PageLayout>
    <PageContainer className="py-section pt-safe-top">
      <h1 className="text-lg font-semibold">{heading}</h1>
      <p>slug = [{slug.join(', ')}]</p>
    </PageContainer>
  </PageLayout>
)
