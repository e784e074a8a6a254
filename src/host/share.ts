import { copyText } from './files'

export interface SharedLink {
  title: string
  text: string
  url: string
}

/**
 * Hands a link to another app through the phone's share sheet. Where there is none, the link is copied instead.
 * Answers what became of it; a person who backs out has left.
 */
export async function shareLink(link: SharedLink): Promise<'shared' | 'left' | 'copied' | 'failed'> {
  if ('share' in navigator) {
    try {
      await navigator.share(link)
      return 'shared'
    } catch (error) {
      if ((error as Error).name === 'AbortError') return 'left'
    }
  }
  try {
    await copyText(link.url)
    return 'copied'
  } catch {
    return 'failed'
  }
}
