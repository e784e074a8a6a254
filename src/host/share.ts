import { copyText } from './clipboard'

interface SharedLink {
  title: string
  text: string
  url: string
}

/** Shares a link through the phone's share sheet. Browsers without one copy the link instead. */
export async function shareLink(link: SharedLink): Promise<'shared' | 'cancelled' | 'copied' | 'failed'> {
  if ('share' in navigator) {
    try {
      await navigator.share(link)
      return 'shared'
    } catch (error) {
      if ((error as Error).name === 'AbortError') return 'cancelled'
    }
  }
  try {
    await copyText(link.url)
    return 'copied'
  } catch {
    return 'failed'
  }
}
