import { StrictMode } from 'react'
import { createRoot } from 'react-dom/client'
import { appLogger } from '@/core/log/appLogger'
import '@/ui/styles.css'
import '@/chat/cards/markdown/markdown.css'
import { App } from './App'

appLogger.start()

createRoot(document.getElementById('root')!).render(
  <StrictMode>
    <App />
  </StrictMode>,
)
