/** Pictures of the moves that the assistant proposes: stick figures on an area of 30 by 20. */

/** The position of the head, then the lines of body, arms and legs, each as x and y of its points. */
const POSES: Partial<Record<string, [head: number[], ...lines: number[][]]>> = {
  肩颈绕环: [
    [15, 4],
    [15, 5.6, 15, 12, 13, 18],
    [15, 12, 17, 18],
    [12, 11.6, 12, 7.6, 18, 7.6, 18, 11.6],
    [10.2, 8.6, 9.4, 7, 10, 5.4, 11.4, 4.8],
    [19.8, 8.6, 20.6, 7, 20, 5.4, 18.6, 4.8],
  ],
  侧向伸展: [
    [18.4, 5],
    [17.6, 6.4, 15, 12, 13, 18],
    [15, 12, 17, 18],
    [17.2, 7.2, 20, 2.8, 23.4, 3.4],
    [17.2, 7.2, 19.4, 10, 15.8, 11.6],
  ],
  猫牛式: [
    [8.6, 12.4],
    [10, 11.6, 13.4, 8.8, 17, 8.6, 20, 11.4, 20, 17.6, 24.4, 17.6],
    [10.6, 11.2, 10.6, 17.8],
  ],
  弓步抬手: [
    [15.4, 4.4],
    [15.4, 6.2, 15, 12, 19.6, 12.6, 19.6, 18],
    [15, 12, 11, 15, 7, 17.8],
    [11.8, 2.2, 12.8, 6.6, 15.4, 7.4, 18, 6.6, 19, 2.2],
  ],
  平板支撑: [
    [7.6, 12],
    [24.4, 16.8, 9.4, 13, 9.4, 17.6, 6.4, 17.6],
  ],
  臀桥: [
    [5.8, 16.8],
    [7.4, 17, 14.4, 12.6, 20, 11.6, 20.4, 18],
    [8.4, 17.4, 14, 17.8],
  ],
  大腿前侧拉伸: [
    [15, 4],
    [15, 5.6, 15, 18],
    [15, 11.6, 15.6, 15.4, 19.2, 13],
    [9.4, 7.4, 15, 7, 18, 9.6, 19.2, 13],
    [9, 2, 9, 18],
  ],
  下犬式: [
    [10.8, 15.4],
    [6.6, 18, 15, 8, 22, 18],
  ],
  仰卧抬腿: [
    [5.8, 16.8],
    [7.4, 17, 16, 17.4, 22.4, 9.4],
    [8.4, 17.4, 14, 18],
  ],
  坐姿前屈: [
    [18.6, 11.6],
    [17.2, 12.6, 13.4, 12.6, 11, 17.2, 22.6, 17.2, 22.6, 15.4],
    [16.4, 12.8, 21.6, 15.6],
  ],
  婴儿式: [
    [8.8, 16.4],
    [10.4, 15.6, 14.6, 13.4, 20, 14, 15.4, 17.4, 21.4, 17.6],
    [10.8, 15.8, 8, 17.9, 4.6, 17.9],
  ],
}

/** Returns an SVG. If a course repeats a move, the title ends with a number, such as "肩颈绕环 2". */
export function drawMove(title: string): Uint8Array<ArrayBuffer> {
  const [[x, y], ...lines] = POSES[title.replace(/ \d+$/, '')] ?? [[]]
  const limbs = lines.map((points) => `<polyline points="${points.join(' ')}"/>`).join('')
  return new TextEncoder().encode(
    `<svg xmlns="http://www.w3.org/2000/svg" width="960" height="640" viewBox="0 0 30 20">
<rect width="30" height="20" fill="#4a4370"/><path d="M3 18.7h24" stroke="#8d84b8" stroke-width=".12"/>
<g fill="none" stroke="#eee6fa" stroke-width=".7" stroke-linecap="round" stroke-linejoin="round">${limbs}</g>
${x === undefined ? '' : `<circle cx="${x}" cy="${y}" r="1.3" fill="#eee6fa"/>`}</svg>`,
  )
}
