import { createRoot } from 'react-dom/client'

/** The least that a page with React can be: what the app's start is measured against. */
createRoot(document.getElementById('root')!).render(<p data-ready>你好</p>)
