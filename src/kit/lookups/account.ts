/** The current user: account, messages and settings. */
import { same, type Code } from '@/shared/codes'
import type { UserInfo } from '@/shared/people'
import { contains, lookup, onceOnly, type Ask, type Lookups, type Row } from './lookup'

interface Message extends Row {
  id: Code
  isRead?: Code
}
const unreadMessages = (ask: Ask, type: unknown) =>
  ask.rows<Message>('json', 'Api/workBench/queryMessagePage', { page: 1, rows: 100, isRead: '0', type })

interface EditedUser extends Row {
  id: Code
  password?: string
  /** Sent by users who have forgotten their password. */
  code?: string
  headPortrait?: string
  /** The picture before the change. */
  portraitUrl?: string
}

/** A text message that has not arrived can be requested again, so the user waits for it. */
const codeSent = lookup('验证码已发送，如未收到请稍后重新获取', () => true)
/** Only the sign-in can tell. */
const provedBySignIn = () => undefined

export const accountLookups: Lookups = {
  'Api/user/edit': onceOnly<EditedUser>(
    '修改成功',
    async ({ id, password, code, headPortrait, portraitUrl, ...values }, ask) => {
      if (code) return provedBySignIn()
      // The new password is stored if it is accepted as the old one.
      if (password) return ask.accepts('Api/user/checkOldPassword', { oldPassword: password })
      const user = await ask.get<UserInfo>(`Api/user/${id}/findUser`)
      if (headPortrait) return !!user && user.portraitUrl !== portraitUrl
      return contains({ ...user }, values)
    },
  ),
  'Api/login/register': lookup('注册成功', provedBySignIn),
  'Api/login/getVerificationCode': codeSent,
  'Api/sms/sendVerificationCode': codeSent,

  'Api/workBench/updateIsRead': lookup<{ id?: Code; type?: string }>('操作成功', async ({ id, type = '' }, ask) => {
    const unread = await unreadMessages(ask, type)
    return unread && (id ? !unread.some((message) => same(message.id, id)) : !unread.length)
  }),
  /** The arrangement of columns. */
  'Api/userConf/updateShowField': lookup('保存成功', () => true),
}
