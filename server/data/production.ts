/** Outsourced production: a fab makes the wafers; another firm packages and tests the chips and returns them. */
import { FAB_DATA, PRODUCTION } from '@/shared/modules'
import { dayAfter } from '../store/dates'
import { Random } from '../store/random'
import type { Stored } from '../store/table'
import { defineTable, type World } from '../store/world'
import { ownFirm } from './people'
import { products } from './product'

export interface WaferLot extends Stored {
  waferLotNo: string
  productId: number
  /** The display name of the fab. */
  fab: string
  wafers: number
}

/**
 * Refers to its wafer lot by number, not by id. `packager` is a key of `PACKAGERS`, stored as
 * text: '1' is the first name.
 */
export interface PackagingOrder extends Stored {
  orderNo: string
  productId: number
  waferLotNo: string
  packager: string
  lots: Lot[]
}

/** A part of an order that is processed as a unit. */
export interface Lot {
  lotNo: string
  amount: number
  startDate: string
}

const PLANNER = 111
const FABS = ['岑石晶圆', '泊舟半导体']
/** Their keys are their positions, from 1. */
export const PACKAGERS = ['禾汀封测', '岫川封装', '翊衡微组装']

/** The number of layers on a wafer, and the days for each. */
export const LAYERS = 28
const DAYS_A_LAYER = 2

/**
 * Progress is not stored but follows from the lot's age. After 9 days, 9 / 2 rounds down to 4
 * layers; from day 56 on the result stays at 28.
 */
export const layersDone = ({ createTime }: Pick<WaferLot, 'createTime'>, { today }: World) =>
  Math.min(LAYERS, Math.floor(today.diff(createTime, 'day') / DAYS_A_LAYER))
/**
 * Uses the same two constants as `layersDone`, so the date falls 56 days after creation, when the
 * last layer is complete.
 */
export const outDate = ({ createTime }: WaferLot) => dayAfter(createTime, LAYERS * DAYS_A_LAYER)

export const waferLots = defineTable<WaferLot>({
  code: FAB_DATA,
  sample(world) {
    const random = new Random('wafer lots')
    const models = world.table(products).all()
    // Lot numbers take year and month from fixed positions in the time's text: the seventh lot,
    // made in May 2024, is W2405007. The repeated 25 makes that amount three times as likely as
    // 12.
    return world.workingTimes(80 * world.scale, 200, random).map((createTime, i) => ({
      accKey: ownFirm.accKey,
      createUser: PLANNER,
      createTime,
      waferLotNo: `W${createTime.slice(2, 4)}${createTime.slice(5, 7)}${String(i + 1).padStart(3, '0')}`,
      productId: random.pick(models).id,
      fab: random.pick(FABS),
      wafers: random.pick([12, 25, 25, 25]),
    }))
  },
})

export const packagingOrders = defineTable<PackagingOrder>({
  code: PRODUCTION,
  sample(world) {
    const random = new Random('packaging orders')
    // Only lots with all layers complete, as of the world's today, can be packaged. Reading the
    // table here makes the orders depend on the sample of wafer lots.
    const wafers = world
      .table(waferLots)
      .all()
      .filter((lot) => layersDone(lot, world) === LAYERS)
    return world.workingTimes(60 * world.scale, 45, random).map((createTime, i) => {
      // Product and lot number come from the same wafer lot, so an order cannot name a product
      // that differs from its wafers.
      const { productId, waferLotNo } = random.pick(wafers)
      const orderNo = `FZ${createTime.slice(2, 4)}${createTime.slice(5, 7)}${String(i + 1).padStart(3, '0')}`
      // The two to four lots of an order start eight days apart: 3, 11, 19 and 27 days after the
      // order.
      return {
        accKey: ownFirm.accKey,
        createUser: PLANNER,
        createTime,
        orderNo,
        productId,
        waferLotNo,
        packager: String(random.whole(1, PACKAGERS.length)),
        lots: Array.from({ length: random.whole(2, 4) }, (_, n) => ({
          lotNo: `${orderNo}-${n + 1}`,
          amount: random.whole(5, 60) * 1000,
          startDate: dayAfter(createTime, 3 + 8 * n),
        })),
      }
    })
  },
})
