import type { Recording } from '@/host/recorder'
import { FILE } from '@/shared/attachments'
import { dateZero } from '@/shared/dates'
import { FOLLOW_UPS } from '@/shared/modules'

/** The voice note of a follow-up. */
export interface VoiceRecord {
  businessCode?: string
  businessId?: string
  fileName?: string
  /** The URL of the sound. */
  voiceName?: string
  fileSize?: string
  fileType?: string
  recordType?: string
  /** In ms. */
  recordTime?: number
  recordSecond?: number | string
  /** The path of the sound on this phone. */
  recordPath?: string
}

/** The maximum length in seconds. */
export const LONGEST = 60

const seconds = (millisecond = 0) => Math.min(LONGEST, Math.ceil(millisecond / 1000))

/** "0:09", "1:00". */
export const lengthOf = ({ recordTime }: Pick<VoiceRecord, 'recordTime'>) =>
  seconds(recordTime) < LONGEST ? `0:${dateZero(seconds(recordTime))}` : '1:00'

export function voiceRecord({ millisecond }: Recording, recordPath: string, voiceName: string): VoiceRecord {
  const second = seconds(millisecond)
  return {
    businessCode: FOLLOW_UPS,
    businessId: '',
    fileName: '语音',
    voiceName,
    fileSize: '',
    fileType: FILE.fileType,
    recordType: '1',
    recordTime: millisecond,
    recordSecond: second < 10 ? dateZero(second) : second,
    recordPath,
  }
}
