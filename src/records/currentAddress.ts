/*
 * Turns the phone's position into an address in two steps, first the coordinates and then a
 * request to the map service. Each failure is reported to the user here, so callers only need to
 * stop on `undefined`.
 */
import { ajax } from '@/host/network'
import { singleLocation } from '@/host/position'
import { mapUrl, REQUEST_TIMEOUT } from '@/kit/config'
import type { Page } from '@/kit/page'
import { succeeded, type AjaxRet } from '@/kit/reply'

const REFUSED = '未取得您的定位使用权限，无法正常使用签到功能。请在应用权限设置中允许使用权限'

/** Returns the address of the phone's current position, or `undefined` on failure; the user has been notified. */
export async function currentAddress(page: Page): Promise<string | undefined> {
  const place = await page.busy(singleLocation)
  // After the user agrees to the prompt, the whole attempt starts again; declining ends it.
  if (place === 'refused')
    return (await page.confirmed({ msg: REFUSED }, '设置权限')) ? currentAddress(page) : undefined
  if (place === 'unknown') return void (await page.alert({ msg: '定位异常，请稍候再试' }))
  const url = new URL(mapUrl(), location.href)
  url.searchParams.set('lon', String(place.lon))
  url.searchParams.set('lat', String(place.lat))
  const { ret } = await page.busy(
    ajax<AjaxRet<string>>({ url: url.href, timeout: REQUEST_TIMEOUT, credentials: 'omit' }),
  )
  // A successful reply with an empty address also counts as a failure.
  if (succeeded(ret) && ret!.data) return ret!.data
  await page.alert({ msg: '定位异常，请稍候再试.' })
}
