const ID = '[\\w-]{1,150}'

/** The pages that a result may link to. */
const ROUTES = [
  '/(profile/(export|theme|info|feedback)|groups|custom|cloud-pc)',
  '/profile/theme\\?tab=library',
  `/drive\\?tab=images&fileId=${ID}`,
  '/daily-digest\\?date=\\d{4}-\\d{2}-\\d{2}',
  `/group-chat\\?groupId=${ID}`,
  `/(tasks/detail|project-detail|wechat-records/detail)\\?id=${ID}`,
  `/share/message\\?token=${ID}`,
]
const ALLOWED = new RegExp(`^(${ROUTES.join('|')})$`)

export const isSafeDeliveryRoute = (href: string): boolean => ALLOWED.test(href)
