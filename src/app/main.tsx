import { StrictMode } from 'react'
import { createRoot } from 'react-dom/client'
import { appLogger } from '@/core/log/appLogger'
import '@/ui/styles.css'
import '@/chat/cards/markdown/markdown.css'
import { App } from './App'
import { registerSessionEndings } from './startup/sessionEndings'

appLogger.start()
registerSessionEndings()

createRoot(document.getElementById('root')!).render(
  <StrictMode>
    <App />
  </StrictMode>,
)
