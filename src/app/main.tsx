import { StrictMode } from 'react'
import { createRoot } from 'react-dom/client'
import { appLogger } from '@/core/log/appLogger'
import '@/ui/styles.css'
import '@/chat/cards/markdown/markdown.css'
import { PageOfflineIndicator } from '@/shell/offline/OfflineIndicator'
import { registerPageOfflineStrip } from '@/ui/page/PageOfflineStrip'
import { App } from './App'
import { registerSessionEndings } from './startup/sessionEndings'

appLogger.start()
registerSessionEndings()
registerPageOfflineStrip(PageOfflineIndicator)

createRoot(document.getElementById('root')!).render(
  <StrictMode>
    <App />
  </StrictMode>,
)
