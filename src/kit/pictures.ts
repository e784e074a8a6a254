/*
 * Maps the label tapped in an action sheet to a permission and a source, and opens that source
 * only once the permission is granted.
 */
import { getPicture, localFile, type LocalFile } from '@/host/files'
import type { Page } from './page'
import { reqSinglePerEvt } from './permissions'

/**
 * The keys are the button labels given to `actionSheet`, so its answer indexes this table
 * directly.
 */
const SOURCES = {
  拍照: { permission: 'camera', source: 'camera' },
  从相册获取: { permission: 'photos', source: 'library' },
} as const

/** Lets the user take or choose a picture. Returns `undefined` if they cancel. */
export async function takePicture(page: Page): Promise<LocalFile | undefined> {
  const answer = await page.actionSheet('上传图片', '拍照', '从相册获取')
  if (!answer) return
  const { permission, source } = SOURCES[answer]
  if (!(await reqSinglePerEvt(page, permission))) return
  const url = await getPicture(source)
  const file = url && localFile(url)
  if (file) return { name: file.name, size: file.size, url }
}
