import { html } from 'hono/html'

type Markup = ReturnType<typeof html>

/**
 * This server isn't connected with `service`, such as WeChat. It shows this page instead of the one on which the
 * service would ask the user for consent.
 */
export const consentPage = (service: string, question: string, form: Markup): Markup =>
  html`<!doctype html>
    <html lang="zh-CN">
      <meta name="viewport" content="width=device-width" />
      <title>${service}授权（本地）</title>
      <body style="font: 16px/1.8 system-ui; max-width: 20em; margin: 20vh auto; padding: 0 1em">
        <h1 style="font-size: 1.3em">${question}</h1>
        ${form}
      </body>
    </html>`
