import { useState } from 'react'
import { useLocalFirstQuery } from '@/localdata/queryCache/useLocalFirstQuery'
import { ConnectorsApi, type ConnectorConnection, type ConnectorVendor } from '@/services/ConnectorsApi'
import { VelmorineConnection } from '@/ui/icons/brandIcons'
import { ListStates } from '@/ui/lists/ListStates'
import { Surface } from '@/ui/overlays/Surface'
import { EmptyState } from '@/ui/page/EmptyState'
import { LetterTile } from '../core/LetterTile'
import { PluginFrame } from '../core/PluginFrame'
import { useRefreshFailureToast } from '../core/useRefreshFailureToast'
import { ConnectorSheet } from './ConnectorSheet'
import { KNOWN_VENDORS, vendorPicture } from './knownVendors'
import { useFeishuReturn } from './useFeishuReturn'

export interface Connector {
  vendor: ConnectorVendor
  connections: ConnectorConnection[]
}

/** Loads the platforms, each with the user's connections. */
async function fetchConnectors(): Promise<Connector[]> {
  const [vendors, connections] = await Promise.all([ConnectorsApi.listVendors(), ConnectorsApi.list()])
  return vendors.map((vendor) => ({
    vendor,
    connections: connections.filter((connection) => connection.vendor === vendor.vendor),
  }))
}

/** "外部连接器": other platforms that the assistant may search. */
export function ConnectorsPage() {
  const query = useLocalFirstQuery({
    key: ['connectors', 'list'],
    schema: 1,
    fetcher: fetchConnectors,
  })
  useRefreshFailureToast(query, { log: 'Connectors', failed: '刷新连接状态失败' })
  const [openKey, setOpenKey] = useState<string>()
  const opened = query.data?.find(({ vendor }) => vendor.vendor === openKey)
  useFeishuReturn(() => setOpenKey(undefined))
  return (
    <PluginFrame
      title="外部连接器"
      intro="接入后 AI 可直接查询这些平台里的文档、书架与日程。凭证加密存储，只在调用时使用。"
      fallback="/app-connections"
    >
      <ListStates
        query={query}
        failed="加载连接器失败"
        empty={<EmptyState icon={VelmorineConnection} title="暂无可接入的平台" />}
      >
        {(connectors) => (
          <div className="@container">
            <div className="grid grid-cols-1 gap-stack @min-[36rem]:grid-cols-2">
              {connectors.map((connector) => (
                <VendorCard
                  key={connector.vendor.vendor}
                  connector={connector}
                  onOpen={() => setOpenKey(connector.vendor.vendor)}
                />
              ))}
            </div>
          </div>
        )}
      </ListStates>
      {opened && (
        <ConnectorSheet
          key={openKey}
          connector={opened}
          onClose={() => setOpenKey(undefined)}
          refresh={query.refresh}
        />
      )}
    </PluginFrame>
  )
}

const CHIP = 'shrink-0 rounded-full px-2.5 text-xs leading-6.5'

function VendorCard({ connector: { vendor, connections }, onOpen }: { connector: Connector; onOpen: () => void }) {
  const isConnected = connections.some(({ enabled }) => enabled)
  return (
    <Surface
      as="button"
      type="button"
      onClick={onOpen}
      className="ui-pressable flex items-center gap-3 rounded-card bg-card p-card text-left text-sm transition-colors hover:border-input"
    >
      <LetterTile isLarge name={vendor.name} otherwise="?" picture={vendorPicture(vendor.vendor)} />
      <span className="min-w-0 grow">
        <span className="block truncate text-base font-semibold">{vendor.name}</span>
        <span className="line-clamp-2 text-xs text-muted-foreground">
          {KNOWN_VENDORS.get(vendor.vendor) ?? vendor.description}
        </span>
      </span>
      {isConnected ? (
        <span className={`${CHIP} bg-success-soft text-success`}>已连接</span>
      ) : (
        <span className={`${CHIP} bg-fill ${connections.length ? 'text-muted-foreground' : ''}`}>
          {connections.length ? '已停用' : '连接'}
        </span>
      )}
    </Surface>
  )
}
