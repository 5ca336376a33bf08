import { createRoot } from 'react-dom/client'

/** The smallest possible page with React. The app's start is compared with it. */
createRoot(document.getElementById('root')!).render(<p data-ready>你好</p>)
