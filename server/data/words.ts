/*
 * Invents names of firms and people by joining randomly picked parts, with all draws made by the
 * caller's generator. Firm names are unique only within one function returned by firmNames; names
 * of people can repeat.
 */
import type { Random } from '../store/random'

const FIRST = [...'岚栖砚霁澜岫禾栎汀屿朔珩苒漪翊峤嵘澍昀璟']
const SECOND = [...'屿禾舟栩澄川微衡芯朗辰泽桥启纳曜驰致锐联']
const THIRD = [...'控动能电源创达智光维']
const TRADES = [
  '电动工具',
  '汽车电子',
  '照明科技',
  '电源技术',
  '智能家居',
  '工业控制',
  '储能科技',
  '医疗设备',
  '仪器仪表',
  '通信设备',
  '家用电器',
  '机器人',
]
/**
 * Eight of the ten entries are equal, so an even pick yields the plain form four times in five.
 */
const FORMS = [...Array<string>(8).fill('有限公司'), '股份有限公司', '（集团）有限公司']

/** Returns a function that invents names of firms, each only once. */
export function firmNames(random: Random) {
  const taken = new Set<string>()
  return () => {
    let name: string
    do {
      // Draws again until the name is new, which needs unused combinations to remain.
      name = random.pick(FIRST) + random.pick(SECOND) + random.pick(THIRD) + random.pick(TRADES) + random.pick(FORMS)
    } while (taken.has(name))
    taken.add(name)
    return name
  }
}

const SURNAMES = [...'沈陆顾程白闻韩季叶唐苏乔方林莫温江许何傅贺孟秦卫姜尹黎易常武赖龚']
const GIVEN = [...'知遥听澜砚秋衡舒墨舟岚棋柠忆明阙韵安然思远若溪景行书言子期予乐清越云起嘉木星野']

export const personName = (random: Random) =>
  random.pick(SURNAMES) + random.some(GIVEN, random.chance(0.3) ? 1 : 2).join('')
