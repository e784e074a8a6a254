/*
 * Produces the content of sample files from nothing but their names. `sampleFile` splits a name
 * into kind and number, looks up the drawing function for the kind and runs it with a generator
 * seeded with the full name, so the content need not be stored. Pictures are SVG, tables are CSV
 * with a byte order mark, and data sheets are small PDF files assembled by hand.
 */
import { entryOf } from '@/shared/codes'
import { Random } from '../store/random'

/** Generates the pictures and documents of the sample records on request, seeded with their names. */
const drawings: Record<string, (random: Random, number: string) => string> = {
  portrait(random) {
    // One hue serves both the background and the clothes, which differ in saturation and
    // lightness.
    const hue = random.whole(0, 359)
    const skin = random.pick(['#f3d3bd', '#eabf9f', '#d9a066'])
    const hair = random.pick(['#2b2b33', '#3a2a22', '#4b4f5c'])
    return `<svg xmlns="http://www.w3.org/2000/svg" viewBox="0 0 96 96"><rect width="96" height="96" fill="hsl(${hue} 45% 82%)"/>
<path d="M14 96c2-22 16-30 34-30s32 8 34 30z" fill="hsl(${hue} 35% 42%)"/><path d="M40 58h16v14a8 8 0 0 1-16 0z" fill="${skin}"/>
<ellipse cx="48" cy="42" rx="17" ry="20" fill="${skin}"/><path d="M29 42c-3-22 9-28 20-28s21 8 18 28c-3-10-7-14-12-16-9 4-20 3-26 16z" fill="${hair}"/></svg>`
  },
  board(random) {
    const chips = Array.from({ length: random.whole(5, 9) }, () => {
      const [w, h] = [random.whole(24, 70), random.whole(20, 50)]
      // Keeps a margin of 16 on each side: in a picture 320 wide, x is at most 304 minus the
      // width, so the right edge never passes 304.
      const [x, y] = [random.whole(16, 304 - w), random.whole(16, 224 - h)]
      // One pin for each 8 units of width: a chip 24 wide has three, at 4, 12 and 20. Each sticks
      // out 5 units above and below.
      const pins = Array.from(
        { length: Math.floor(w / 8) },
        (_, i) => `<path d="M${x + 4 + i * 8} ${y - 5}v${h + 10}" stroke="#d8c37a" stroke-width="3"/>`,
      )
      // The pins come before the body, which covers their middle.
      return `${pins.join('')}<rect x="${x}" y="${y}" width="${w}" height="${h}" rx="2" fill="#22262b"/><circle cx="${x + 6}" cy="${y + 6}" r="2" fill="#8a8f98"/>`
    })
    const traces = Array.from(
      { length: 14 },
      () =>
        `<path d="M${random.whole(0, 320)} ${random.whole(0, 240)}h${random.whole(-90, 90)}v${random.whole(-70, 70)}" stroke="#3f9b6c" stroke-width="2" fill="none"/>`,
    )
    // Later shapes cover earlier ones, so the traces must come before the chips to run beneath
    // them.
    return `<svg xmlns="http://www.w3.org/2000/svg" viewBox="0 0 320 240"><rect width="320" height="240" fill="#1f6b48"/>${traces.join('')}${chips.join('')}</svg>`
  },
  signature(random) {
    // The curves are relative and advance by 24, 28 and 32 in turn. Nine of them cover 252 units,
    // from 30 to 282, which fits the width of 320.
    const curves = Array.from(
      { length: 9 },
      (_, i) => `q${random.whole(6, 22)} ${random.whole(-46, 46)} ${24 + (i % 3) * 4} ${random.whole(-12, 12)}`,
    )
    return `<svg xmlns="http://www.w3.org/2000/svg" viewBox="0 0 320 120"><path d="M30 64${curves.join('')}" stroke="#1b2440" stroke-width="3" fill="none" stroke-linecap="round"/></svg>`
  },
  measurements(random) {
    // The verdict is a draw of its own, with 93 percent passing; it is not worked out from the
    // voltage or the temperature.
    const rows = Array.from({ length: 24 }, (_, i) => [
      i + 1,
      (3.28 + random.fraction() / 20).toFixed(3),
      (24 + random.fraction() * 12).toFixed(1),
      random.chance(0.93) ? '合格' : '不合格',
    ])
    return table(['样品', '输出电压(V)', '温升(℃)', '结论'], rows)
  },
  prices(random) {
    // Dividing by 10,000 gives prices from 0.0800 to 4.2000, and the fixed four decimals keep the
    // trailing zeros.
    const rows = Array.from({ length: 12 }, (_, i) => [
      `YLY53${String(i + 1).padStart(3, '0')}`,
      random.whole(1, 6) * 1000,
      (random.whole(800, 42_000) / 10_000).toFixed(4),
      random.pick([14, 28, 42]),
    ])
    return table(['型号', '起订量', '含税单价(元)', '交期(天)'], rows)
  },
  datasheet(random, number) {
    // The typical input voltage is half of this, such as 2.75 for 5.5.
    const most = random.pick([5.5, 18, 40])
    // Columns are aligned with spaces, which works because the page uses Courier, where each
    // character has the same width.
    const rows = [
      ['Parameter', 'Min', 'Typ', 'Max', 'Unit'],
      ['Input voltage', '2.5', String(most / 2), String(most), 'V'],
      ['Output current', '-', '-', String(random.whole(1, 6)), 'A'],
      ['Quiescent current', '-', String(random.whole(8, 60)), '90', 'uA'],
      ['Switching frequency', '400', '500', '600', 'kHz'],
      ['Thermal shutdown', '-', '160', '-', 'C'],
    ].map(([name, ...values]) => name.padEnd(24) + values.map((value) => value.padStart(8)).join(''))
    return pdf([
      `YLY${number} DATASHEET`,
      '',
      'Electrical characteristics, TA = 25 C',
      '',
      ...rows,
      '',
      'Values may change without notice.',
    ])
  },
  minutes(random) {
    const topics = random.some(
      [
        '重点客户的样品进度',
        '本月缺料与替代料',
        '新品规格书的修订',
        '展会资料准备',
        '客诉处理的回复时限',
        '代理商培训安排',
      ],
      4,
    )
    return `\uFEFF会议纪要\r\n\r\n${topics.map((topic, i) => `${i + 1}. ${topic}：${random.pick(['按计划进行', '本周五前给出结论', '由负责人跟进'])}。`).join('\r\n')}\r\n`
  },
}

/** The byte order mark makes spreadsheets read the file as UTF-8. */
const table = (head: string[], rows: (string | number)[][]) =>
  `\uFEFF${[head, ...rows].map((row) => row.join(',')).join('\r\n')}\r\n`

/** Returns a PDF page of plain text; Latin letters only. */
function pdf(lines: string[]) {
  // The quote operator moves down one line of 18 units before it shows its string, so the first
  // line stands at 762, not 780. Brackets and backslashes are escaped because brackets delimit
  // strings in a PDF.
  const text = `BT /F1 10 Tf 60 780 Td 18 TL\n${lines.map((line) => `(${line.replace(/[\\()]/g, '\\$&')}) '`).join('\n')}\nET`
  // Object numbers are positions in this list counted from 1, and references such as "4 0 R"
  // depend on them, so the order is fixed. The stream's length must be in bytes; counting
  // characters is right only for plain ASCII text.
  const objects = [
    '<< /Type /Catalog /Pages 2 0 R >>',
    '<< /Type /Pages /Kids [3 0 R] /Count 1 >>',
    '<< /Type /Page /Parent 2 0 R /MediaBox [0 0 595 842] /Contents 4 0 R /Resources << /Font << /F1 5 0 R >> >> >>',
    `<< /Length ${text.length} >>\nstream\n${text}\nendstream`,
    '<< /Type /Font /Subtype /Type1 /BaseFont /Courier >>',
  ]
  let file = '%PDF-1.4\n'
  const places = objects.map((object, i) => {
    // The offset has to be taken before the object is appended, since the table of references
    // points to where each object starts.
    const place = file.length
    file += `${i + 1} 0 obj\n${object}\nendobj\n`
    // Each entry must be exactly 20 bytes, so the space before the line break is needed.
    return `${String(place).padStart(10, '0')} 00000 n \n`
  })
  // The size also counts the reserved entry 0, so five objects give 6. The length written near the
  // end is the offset of the word "xref", because the text so far holds just the header and the
  // objects.
  return `${file}xref\n0 ${objects.length + 1}\n0000000000 65535 f \n${places.join('')}trailer\n<< /Size ${objects.length + 1} /Root 1 0 R >>\nstartxref\n${file.length}\n%%EOF\n`
}

/** Returns the content of a file such as "velmor_sample-board-12.svg": kind, number, suffix. */
export function sampleFile(name: string): Buffer | undefined {
  const [, drawing = '', number] = /^velmor_sample-(\w+)-(\d+)\.\w+$/.exec(name) ?? []
  const draw = entryOf(drawings, drawing)
  // An unknown kind has no function, and the result is then undefined.
  return draw && Buffer.from(draw(new Random(name), number))
}
