/**
 * Tells users why official skills need no switch of their own.
 */
export const OFFICIAL_NOTE =
  '官方技能由平台维护，所有用户可用；云任务开始时会和已启用的「我的技能」一起加载，无需单独开启。'
