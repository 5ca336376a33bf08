import { Back, Body, Cheeks, Eyes, Head, Loose, OpenMouth, type Figure } from './parts'

const DOWN = '#f6dd8d'
const WING = '#ebc86c'
const BILL = '#ee9f62'

export const duck: Figure = {
  limbs: WING,
  back: (
    <>
      <Loose at={[190, 166]}>
        <path d="M176 148c12 0 22-6 30-18c8 14 8 32-4 42h-26z" fill={WING} />
      </Loose>
      <Back fill={DOWN} />
    </>
  ),
  body: <Body fill={DOWN} belly="#fbeec0" feet={BILL} />,
  head: (
    <Head>
      <Loose at={[118, 50]}>
        <path d="M118 50c-12-6-14-18-8-26c2 8 6 10 10 12c0-8 4-14 12-16c-2 8 2 16-4 30z" fill={DOWN} />
      </Loose>
      <circle cx="120" cy="96" r="52" fill={DOWN} />
      <Eyes apart={27} y={96} />
      <Cheeks apart={38} y={111} />
      <path d="M120 102c10 0 22 6 22 13c0 8-10 13-22 13s-22-5-22-13c0-7 12-13 22-13z" fill={BILL} />
      <path d="M101 115c10 5 28 5 38 0" fill="none" stroke="#c97a45" strokeWidth="2.4" strokeLinecap="round" />
      <OpenMouth y={118} />
    </Head>
  ),
}
