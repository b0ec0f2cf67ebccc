/*
 * Draws the article covers as SVG text. Small functions return fragments for shapes that repeat,
 * the motifs join such fragments with fixed paths, and the list at the end pairs a motif with a
 * file name and a ground through `coverAt`. The motifs are built once, while the module loads, so
 * a constant used in one has to stand above it. Within a motif the order of the elements is the
 * order of painting: what comes later covers what comes before.
 */
import type { Picture } from '../picture';
import { bird } from './bird';
import { around, coverAt, type Ground, lemon, lilac, mint, night, peach, pink, shadow, sky, steam } from './coverKit';
import { line } from './shapes';

/**
 * The name is the file name as well: `mended-bowl` goes to `static/articles/mended-bowl.png`.
 * Without `disc`, `coverAt` receives `undefined` and settles the matter itself.
 */
const cover = (name: string, ground: Ground, motif: string, disc?: string): Picture =>
  coverAt(`static/articles/${name}.png`, ground, motif, disc);

/**
 * Drawn around 0, 0 and only then scaled and moved, so `x` and `y` are the middle of the flower
 * whatever its size.
 */
function blossom(x: number, y: number, size: number): string {
  // Starts and ends at the middle of the flower and points up, with two tips at y -43 and a notch
  // at -36 between them. Turning it about 0, 0 is therefore enough to set the petals in a circle.
  const petal = 'M0 0C-17 -9 -20 -33 -7 -43L0 -36L7 -43C20 -33 17 -9 0 0Z';
  // The dots are turned by 36 degrees more than the petals, half of 360 / 5, which puts them in
  // the gaps between evenly spaced petals. The disc comes last and hides the point where the
  // petals meet.
  return `<g transform="translate(${x} ${y}) scale(${size})">${around(5, (turn) => `<path d="${petal}" transform="rotate(${turn})" fill="#ff9dbb"/>`)}${around(
    5,
    (turn) => `<circle cy="-13" r="2.6" transform="rotate(${turn + 36})" fill="#d94a78"/>`,
  )}<circle r="5" fill="#d94a78"/></g>`;
}

/** A Japanese maple leaf: seven narrow lobes on one stalk. */
function maple(x: number, y: number, size: number, turn: number, colour: string): string {
  // Angle from the upright and length relative to the middle lobe. Apart from the middle one they
  // come in mirrored pairs; a change to one side alone makes the leaf lopsided.
  const lobes = [
    [0, 1],
    [38, 0.94],
    [-38, 0.94],
    [76, 0.76],
    [-76, 0.76],
    [116, 0.45],
    [-116, 0.45],
  ] as const;
  // Begins 6 below the turning point rather than on it, so the lobes overlap at the stalk and
  // leave no gap there. The tip is 88 above it.
  const lobe = 'M0 6C-21 -16 -17 -56 0 -88C17 -56 21 -16 0 6Z';
  // The veins are shortened by number instead of by `scale`, which keeps their stroke at 1.6 on
  // short lobes too: for length 0.45 a vein ends near y -27.9, while the lobe ends at -39.6. Their
  // rotation is put in by replacing the first `/>`, so it relies on `line` returning a single
  // self-closing element. Without that ending the text would stay as it is and the veins would
  // point straight up.
  return `<g transform="translate(${x} ${y}) rotate(${turn}) scale(${size})">${line('M0 0Q3 28 -4 50', colour, 5)}${lobes
    .map(([angle, length]) => `<path d="${lobe}" transform="rotate(${angle}) scale(${length})" fill="${colour}"/>`)
    .join(
      '',
    )}${lobes.map(([angle, length]) => line(`M0 0V${-62 * length}`, '#fff', 1.6).replace('/>', ` transform="rotate(${angle})" opacity=".45"/>`)).join('')}</g>`;
}

/**
 * Rays and dots are placed in proportion to the radius, but strokes and dots keep their thickness,
 * so a small burst looks denser. For radius 84 a ray runs from about 28.6 to 65.5 and its spark
 * sits at 84.
 */
function burst(x: number, y: number, radius: number, colour: string): string {
  // The white dots are turned by 15 degrees more, half of 360 / 12, to lie between the evenly
  // spaced rays.
  return `<g transform="translate(${x} ${y})">${around(12, (turn) => `<g transform="rotate(${turn})">${line(`M0 ${-radius * 0.34}V${-radius * 0.78}`, colour, 4)}<circle cy="${-radius}" r="4" fill="${colour}"/></g>`)}${around(
    12,
    (turn) => `<circle cy="${-radius * 0.62}" r="2.4" transform="rotate(${turn + 15})" fill="#fff" opacity=".85"/>`,
  )}</g>`;
}

/**
 * `x` and `y` are the tip at the top, not the middle. The drop hangs 29 below it and is 18 wide:
 * `drop(96, 84)` covers 87 to 105 across and 84 to 113 down.
 */
function drop(x: number, y: number): string {
  return `<path d="M${x} ${y}c7 11 9 15 9 20a9 9 0 0 1 -18 0c0 -5 2 -9 9 -20Z" fill="#4a9fe0"/>`;
}

/**
 * Wall, door and trunk all end at y 240, the number also handed to `shadow`; move them together.
 * The roof is only a bent band, so the last path of its line fills the gable below it in the
 * colour of the wall.
 */
export const house = `${shadow(240, 112)}
<circle cx="292" cy="72" r="20" fill="#ffd25e"/>
<rect x="270" y="196" width="9" height="44" fill="#9a6a45"/><circle cx="274" cy="176" r="31" fill="#2fb984"/><circle cx="262" cy="164" r="11" fill="#5ed6a3"/>
<path d="M124 138H246V240H124Z" fill="#fffaf0"/><path d="M104 146L185 74L266 146L254 158L185 98L116 158Z" fill="#e0705a"/><path d="M185 98L247 153V146H123V153Z" fill="#fffaf0"/>
<rect x="140" y="176" width="38" height="64" rx="5" fill="#1ba874"/><circle cx="169" cy="210" r="3.5" fill="#fff"/>
<rect x="194" y="168" width="36" height="34" rx="5" fill="#ffd25e"/><path d="M212 168V202M194 185H230" stroke="#fffaf0" stroke-width="4"/>`;

/**
 * The darker edge repeats the lower right corner and the base of the rice, point for point. If the
 * outline changes, the shade has to follow or it will stick out.
 */
export const onigiri = `${shadow(236, 108)}
<path d="M200 58C215 58 226 67 234 81L290 181C303 205 289 230 262 230H138C111 230 97 205 110 181L166 81C174 67 185 58 200 58Z" fill="#fffdf6"/>
<path d="M290 181C303 205 289 230 262 230H138C124 230 114 223 109 214C150 222 240 222 276 158Z" fill="#eee6d2"/>
<path d="M166 158H234V230H166Z" fill="#234a3b"/><path d="M176 158V230M188 158V230" stroke="#2f6350" stroke-width="3"/>
<circle cx="200" cy="116" r="15" fill="#e2506a"/><circle cx="195" cy="111" r="4.5" fill="#ff9dab"/>`;

/**
 * The second bubble begins at x 200 and the first ends at 208, so the orange one overlaps the
 * green one by being painted later. The signs are drawn around 0, 0 and moved to the middle of
 * their bubbles: (70 + 208) / 2 = 139 and (66 + 180) / 2 = 123 for the first. They differ mainly
 * in which of the two strokes reaches the top.
 */
const lookalikes = `
<path d="M92 66H186A22 22 0 0 1 208 88V158A22 22 0 0 1 186 180H138L112 206V180H92A22 22 0 0 1 70 158V88A22 22 0 0 1 92 66Z" fill="#1ba874"/>
<path d="M222 108H308A22 22 0 0 1 330 130V200A22 22 0 0 1 308 222H290V248L264 222H222A22 22 0 0 1 200 200V130A22 22 0 0 1 222 108Z" fill="#f5894a"/>
<g transform="translate(139 123)">${line('M2 -38C0 -6 -13 20 -38 36M0 -10C6 10 18 26 38 36', '#fff', 10)}</g>
<g transform="translate(265 165)">${line('M-17 -36H-3C0 -6 14 20 38 36M1 -12C-5 10 -18 26 -38 36', '#fff', 10)}</g>`;

/**
 * The upper twig ends at 214, 88, exactly where the first blossom sits, so the two move together.
 * The loose petals name their own centre again inside `rotate`; if only one of the two places is
 * changed, the petal swings away instead of tilting on the spot.
 */
export const branch = `${line('M60 252C120 236 150 196 196 176S280 152 344 150M196 176C206 140 200 116 214 88M150 206C176 214 206 214 232 232', '#8a5a44', 9)}
${blossom(214, 88, 0.92)}${blossom(270, 152, 1.05)}${blossom(152, 160, 1.1)}${blossom(226, 222, 0.85)}${blossom(326, 132, 0.6)}
<g fill="#ff9dbb"><ellipse cx="104" cy="116" rx="9" ry="5" transform="rotate(30 104 116)"/><ellipse cx="312" cy="228" rx="9" ry="5" transform="rotate(-24 312 228)"/><ellipse cx="130" cy="72" rx="7" ry="4" transform="rotate(-40 130 72)"/></g>`;

/**
 * The hill fills the width from 0 to 400 and reaches down to 300, so it needs no shadow. It comes
 * before the posts, whose dark feet would otherwise sink into it.
 */
const gate = `<circle cx="200" cy="134" r="66" fill="#ffd9a0"/>
<path d="M0 262C60 226 116 224 168 246C220 216 300 214 400 256V300H0Z" fill="#7cc7a4"/>
<path d="M150 116H166L160 252H140ZM234 116H250L260 252H240Z" fill="#d84c3e"/><path d="M136 142H264V156H136Z" fill="#d84c3e"/><path d="M193 104H207V142H193Z" fill="#d84c3e"/>
<path d="M106 78C150 92 250 92 294 78L288 108C246 114 154 114 112 108Z" fill="#d84c3e"/><path d="M100 70C150 86 250 86 300 70L297 82C250 95 150 95 103 82Z" fill="#3c3340"/>
<path d="M137 244H163V256H137ZM237 244H263V256H237Z" fill="#3c3340"/>`;

/**
 * The green cover is the shape of the pages made larger and painted first, which leaves a rim
 * around them. The pencil is drawn upright around 0, 0 with its point at 0, 60; the turn of 36
 * degrees and the move to 262, 132 bring that point to about 227, 181, on the right page.
 */
const notebook = `${shadow(238, 124)}
<path d="M200 104C170 84 126 82 84 92V222C126 212 170 214 200 234C230 214 274 212 316 222V92C274 82 230 84 200 104Z" fill="#1ba874"/>
<path d="M200 100C172 82 134 80 96 88V210C134 202 172 206 200 224Z" fill="#fffdf6"/><path d="M200 100C228 82 266 80 304 88V210C266 202 228 206 200 224Z" fill="#f3eedf"/>
${line('M114 116C138 112 162 115 182 124M114 142C138 138 162 141 182 150M114 168C138 164 156 166 168 171', '#a9d9c3', 5)}
${line('M222 130C236 123 250 120 264 119', '#e3d8bd', 5)}
<g transform="translate(262 132) rotate(36)"><path d="M-9 -74H9V40L0 60L-9 40Z" fill="#ffb83f"/><path d="M-9 40H9L0 60Z" fill="#ffe6bd"/><path d="M-3.5 52H3.5L0 60Z" fill="#3c3340"/><path d="M-9 -74H9V-60H-9Z" fill="#f2708b"/><path d="M0 -60V40" stroke="#e89a1f" stroke-width="4"/></g>`;

/**
 * Leaves and loaf are painted before the bag, whose upper edge at y 96 hides their lower ends. The
 * loaf turns about 157, 88, its own middle: 146 + 11 and 58 + 30.
 */
const bag = `${shadow(244, 84)}
<path d="M214 96C206 66 224 44 246 34C252 58 240 82 226 98Z" fill="#2fb984"/><path d="M190 100C178 76 182 54 192 40C206 56 208 80 204 100Z" fill="#5ed6a3"/>
<rect x="146" y="58" width="22" height="60" rx="11" fill="#f3c27c" transform="rotate(-12 157 88)"/><path d="M150 68L160 66M151 80L163 78" stroke="#d99a48" stroke-width="4" stroke-linecap="round"/>
<path d="M130 96H270L280 244H120Z" fill="#e9b986"/><path d="M130 96H270L271 110H129Z" fill="#d3a06a"/>
<circle cx="200" cy="176" r="31" fill="#fffaf0"/>${line('M186 174v-4M214 174v-4M186 186Q200 198 214 186', '#c27f45', 6)}`;

/**
 * The capsule is centred on 0, 0, so it tilts about its middle. Its red half starts at x 0 and
 * ends at 23 + 15 = 38, flush with the yellow shape below it.
 */
export const care = `${shadow(240, 96)}
<path d="M166 84V72A18 18 0 0 1 184 54H216A18 18 0 0 1 234 72V84" fill="none" stroke="#d5dee2" stroke-width="12"/>
<rect x="110" y="84" width="180" height="148" rx="22" fill="#fff"/><path d="M110 190H290V210A22 22 0 0 1 268 232H132A22 22 0 0 1 110 210Z" fill="#e6eef0"/>
<path d="M184 110H216V138H244V170H216V198H184V170H156V138H184Z" fill="#1ba874"/>
<g transform="translate(288 212) rotate(-38)"><rect x="-38" y="-15" width="76" height="30" rx="15" fill="#ffd25e"/><path d="M0 -15H23A15 15 0 0 1 23 15H0Z" fill="#ef6a62"/></g>`;

/**
 * The rails run up to y 226 while the body reaches down to 230, so their upper ends vanish behind
 * the train, which has to come after them.
 */
export const train = `<path d="M60 222L138 122L184 176L236 96L340 222Z" fill="#8fc3ea"/><path d="M236 96L214 130L232 138L246 128L262 128Z" fill="#fff"/>
${line('M150 286L176 226M250 286L224 226M146 262H254M136 282H264', '#7a8894', 7)}
<rect x="136" y="70" width="128" height="160" rx="30" fill="#fff"/><path d="M136 160H264V200A30 30 0 0 1 234 230H166A30 30 0 0 1 136 200Z" fill="#1ba874"/><path d="M136 152H264V162H136Z" fill="#0f7d55"/>
<path d="M152 110A18 18 0 0 1 170 92H230A18 18 0 0 1 248 110V142H152Z" fill="#29424f"/><path d="M200 92V142" stroke="#fff" stroke-width="6"/><path d="M160 134L178 100H190L170 134Z" fill="#5f7f8e"/>
<circle cx="160" cy="188" r="10" fill="#ffe690"/><circle cx="240" cy="188" r="10" fill="#ffe690"/><rect x="182" y="76" width="36" height="10" rx="5" fill="#ffb83f"/><path d="M180 208H220" stroke="#0f7d55" stroke-width="7" stroke-linecap="round"/>`;

/**
 * The dome ends at y 196 and the brim begins at 192; the overlap of 4 avoids a seam between the
 * two colours.
 */
export const helmet = `${shadow(226, 118)}
<path d="M106 196C106 128 146 84 200 84S294 128 294 196Z" fill="#ffc531"/><path d="M178 88C184 80 216 80 222 88L228 196H172Z" fill="#ffdb74"/>
<path d="M92 192H308A10 10 0 0 1 318 202C318 212 306 216 292 216H108C94 216 82 212 82 202A10 10 0 0 1 92 192Z" fill="#efa91c"/>
<circle cx="200" cy="148" r="27" fill="#fff"/><path d="M194 130H206V142H218V154H206V166H194V154H182V142H194Z" fill="#1ba874"/>`;

/**
 * Painted from back to front: envelope, sheet, pocket, lower flap. The sheet ends at y 202, below
 * the deepest point of the pocket's opening at 196, so its lower edge stays hidden.
 */
const letter = `${shadow(240, 112)}
<path d="M98 128L200 52L302 128V232H98Z" fill="#d98a4b"/><rect x="122" y="72" width="156" height="130" rx="8" fill="#fffdf6"/>
${line('M144 100H222M144 120H256M144 140H240', '#b9d8cb', 6)}<circle cx="250" cy="98" r="10" fill="#ef6a62"/>
<path d="M98 128L200 196L302 128V222A12 12 0 0 1 290 234H110A12 12 0 0 1 98 222Z" fill="#f7b679"/><path d="M104 231L184 180Q200 170 216 180L296 231Z" fill="#ffca96"/>`;

/**
 * The tail goes first so that the body covers its root. The coloured patches on the ears reuse
 * corners of the head outline, such as 272, 70 and 128, 70, and must be changed along with it.
 */
export const cat = `${shadow(238, 104)}
${line('M284 216C322 206 320 160 300 152', '#f2b25c', 18)}
<path d="M112 236C104 182 136 150 200 150S296 182 288 236Z" fill="#fffaf0"/><path d="M232 154C270 162 294 190 288 236H250C262 206 254 174 232 154Z" fill="#f2b25c"/>
<path d="M128 70L164 90C186 82 214 82 236 90L272 70C280 94 280 112 276 128C276 164 242 186 200 186S124 164 124 128C120 112 120 94 128 70Z" fill="#fffaf0"/>
<path d="M272 70C280 94 280 112 276 128C274 108 256 92 228 88Z" fill="#f2b25c"/><path d="M128 70L164 90C144 96 130 108 124 124C120 110 121 92 128 70Z" fill="#8a6a58"/>
${line('M160 128Q170 118 180 128M220 128Q230 118 240 128M200 146V150M186 154Q193 162 200 154Q207 162 214 154', '#3c3340', 5)}<path d="M193 139H207L200 147Z" fill="#f2708b"/>
${line('M108 138L140 142M108 158L140 152M292 138L260 142M292 158L260 152', '#c9b8a8', 3)}`;

/**
 * The stick starts at y 66, under the canopy, and shows only below the scalloped edge. The lighter
 * middle panel follows the same scallops from 140 to 260, so both paths have to change together.
 */
export const umbrella = `${drop(96, 84)}${drop(306, 66)}${drop(330, 148)}${drop(72, 166)}${drop(136, 38)}
${line('M200 66V220A19 19 0 0 0 238 220', '#7a5a48', 9)}
<path d="M92 166C92 104 140 66 200 66S308 104 308 166C296 152 272 152 260 166C246 150 214 150 200 166C186 150 154 150 140 166C128 152 104 152 92 166Z" fill="#f2708b"/>
<path d="M200 66C166 84 146 120 140 166C154 150 186 150 200 166C214 150 246 150 260 166C254 120 234 84 200 66Z" fill="#ff9fb4"/><circle cx="200" cy="62" r="7" fill="#7a5a48"/>`;

/**
 * The people have the colour of the ground in front, so they merge with it into one silhouette.
 * The two smaller bursts come after the large one and lie over its edge.
 */
const fireworks = `${burst(200, 118, 84, '#ffd25e')}${burst(296, 82, 42, '#ff8fb0')}${burst(98, 92, 48, '#7fe0c0')}
<path d="M0 252C70 226 130 236 200 244S330 232 400 246V300H0Z" fill="#0d1430"/><path d="M150 262H250M172 276H228" stroke="#ffd25e" stroke-width="5" stroke-linecap="round" opacity=".6"/>
<g fill="#0d1430"><circle cx="176" cy="228" r="9"/><path d="M162 252C162 236 190 236 190 252Z"/><circle cx="206" cy="232" r="7"/><path d="M195 252C195 239 217 239 217 252Z"/></g>`;

/**
 * Rim and water are ellipses with the same centre; 98 by 22 against 86 by 16 leaves a rim 12 wide
 * at the sides and 6 at front and back. The fruits follow the water, or it would cover them.
 */
export const bath = `${steam(160, 104)}${steam(200, 92)}${steam(240, 104)}${shadow(242, 112)}
<path d="M104 136H296L280 226A14 14 0 0 1 266 238H134A14 14 0 0 1 120 226Z" fill="#d9a066"/><path d="M142 150L150 238M180 150L183 238M220 150L217 238M258 150L250 238" stroke="#bd8148" stroke-width="4"/>
<path d="M110 170H290L287 186H113ZM117 208H283L280 222H120Z" fill="#8a5a34"/>
<ellipse cx="200" cy="136" rx="98" ry="22" fill="#bd8148"/><ellipse cx="200" cy="136" rx="86" ry="16" fill="#8fd6ee"/>
<circle cx="176" cy="126" r="14" fill="#ffb83f"/><path d="M176 112q4 -8 10 -8" stroke="#2fb984" stroke-width="5" stroke-linecap="round"/><circle cx="224" cy="132" r="12" fill="#ffb83f"/>`;

/**
 * The large leaf comes first and the small ones may overlap it. Its middle lobe reaches 88 × 1.08,
 * about 95, from the base.
 */
const leaves = `${maple(186, 160, 1.08, -14, '#e4543f')}${maple(292, 218, 0.56, 32, '#f5a03c')}${maple(96, 88, 0.48, -40, '#f5a03c')}${maple(310, 86, 0.36, 18, '#d8433f')}`;

/**
 * The rim ellipse spans 200 ± 104, which meets the upper corners of the bowl at 96 and 304. The
 * golden seams are one line with branches, painted last so that they run over both tones of the
 * side.
 */
export const mendedBowl = `${shadow(238, 78)}
<path d="M96 112H304C304 176 262 224 226 228L230 238H170L174 228C138 224 96 176 96 112Z" fill="#2f6f77"/><path d="M304 112C304 176 262 224 226 228H200C250 210 276 166 278 112Z" fill="#25585f"/>
<ellipse cx="200" cy="112" rx="104" ry="24" fill="#3f8790"/><ellipse cx="200" cy="114" rx="90" ry="17" fill="#1f4a50"/>
${line('M150 132L164 160L152 182L172 202L166 224M164 160L198 168L216 152L236 176L262 170M198 168L204 196', '#f5c54a', 5)}`;

/**
 * As with the other bowl, rim and side have to agree: 200 ± 102 gives the corners 98 and 302. The
 * rings in the last group are outlines only, because the group sets `fill` to `none`.
 */
const soup = `${steam(166, 92)}${steam(204, 80)}${steam(242, 92)}${shadow(240, 76)}
<path d="M98 124H302C302 182 264 222 232 226L238 240H162L168 226C136 222 98 182 98 124Z" fill="#b8382f"/><path d="M302 124C302 182 264 222 232 226H206C254 206 276 172 278 124Z" fill="#962a24"/>
<ellipse cx="200" cy="124" rx="102" ry="27" fill="#3c2420"/><ellipse cx="200" cy="126" rx="90" ry="20" fill="#dca35a"/>
<path d="M164 116L186 112L194 122L172 127ZM212 126L234 122L240 132L218 136Z" fill="#fffaf0"/><g fill="none" stroke="#2fb984" stroke-width="4"><ellipse cx="214" cy="114" rx="8" ry="4"/><ellipse cx="182" cy="137" rx="8" ry="4"/><ellipse cx="250" cy="118" rx="7" ry="3.5"/></g>`;

/**
 * The light on the floor starts from the lower edge of the opening, 146 to 254, and the open leaf
 * hangs on its right side at 254. The dark figure comes after the opening to stand against the
 * light.
 */
const door = `<path d="M134 60H266V244H134Z" fill="#fffaf0"/><path d="M146 72H254V244H146Z" fill="#ffe08a"/><path d="M146 244L100 282H254V244Z" fill="#fff2c2"/>
<path d="M254 72L206 92V266L254 244Z" fill="#1ba874"/><path d="M246 90L214 103V160L246 152ZM246 168L214 176V246L246 230Z" fill="#14855c"/><circle cx="214" cy="169" r="5.5" fill="#ffd25e"/>
<g fill="#3c3340"><path d="M158 244C156 222 162 212 174 212S190 222 188 244Z"/><path d="M160 190L168 196H180L188 190C192 206 188 218 174 218S156 206 160 190Z"/></g>${line('M188 240C202 240 200 222 196 218', '#3c3340', 6)}`;

/**
 * Mirrored about x 200, with eyes at 164 and 236. The pupils sit 3 further in, at 167 and 233, so
 * a shift of the eyes has to carry them along.
 */
const pond = `<ellipse cx="200" cy="206" rx="150" ry="54" fill="#7cc4e0"/><ellipse cx="200" cy="206" rx="112" ry="38" fill="none" stroke="#c4ecf8" stroke-width="4"/>
<path d="M200 216L262 196C286 206 284 232 240 240S122 240 118 216S170 186 214 190Z" fill="#2fa873"/>
<path d="M134 210C128 158 158 128 200 128S272 158 266 210C262 226 138 226 134 210Z" fill="#7ed05f"/><path d="M160 214C160 180 176 168 200 168S240 180 240 214C232 222 168 222 160 214Z" fill="#e8f8c8"/>
<circle cx="164" cy="118" r="24" fill="#7ed05f"/><circle cx="236" cy="118" r="24" fill="#7ed05f"/><circle cx="164" cy="116" r="15" fill="#fff"/><circle cx="236" cy="116" r="15" fill="#fff"/><circle cx="167" cy="117" r="8" fill="#21433a"/><circle cx="233" cy="117" r="8" fill="#21433a"/>
${line('M172 152Q200 168 228 152', '#21433a', 5)}<circle cx="152" cy="150" r="7" fill="#ff9fb4" opacity=".8"/><circle cx="248" cy="150" r="7" fill="#ff9fb4" opacity=".8"/>`;

/**
 * The number of colours is also the number of bottles in a row. The `% 4` below has to match it: a
 * fifth entry would add a bottle but its colour would never be used.
 */
const bottles = ['#ef6a62', '#ffb83f', '#2fb984', '#4a9fe0'];
/**
 * Bottles stand 21 apart and are 16 wide, so the last one runs from 211 to 227, inside the window
 * that ends at 234. The second row shifts the colours by one and starts with the second of them,
 * so no bottle stands above one of its own colour. Its buttons are red, those of the first row
 * blue.
 */
export const machine = `${shadow(250, 84)}
<rect x="128" y="40" width="144" height="210" rx="14" fill="#f6fbff"/><path d="M258 40A14 14 0 0 1 272 54V236A14 14 0 0 1 258 250H246V40Z" fill="#d5e4ef"/>
<rect x="142" y="54" width="92" height="112" rx="7" fill="#29424f"/>
${[62, 114]
  .map((y, row) =>
    bottles
      .map((_, at) => {
        const x = 148 + at * 21;
        return `<path d="M${x + 5} ${y}H${x + 11}V${y + 8}L${x + 16} ${y + 14}V${y + 34}H${x}V${y + 14}L${x + 5} ${y + 8}Z" fill="${bottles[(at + row) % 4]}"/><rect x="${x + 2}" y="${y + 38}" width="12" height="5" rx="2.5" fill="${row ? '#ff6f61' : '#5db8ff'}"/>`;
      })
      .join(''),
  )
  .join('')}
<rect x="142" y="196" width="92" height="36" rx="7" fill="#29424f"/><rect x="150" y="204" width="76" height="12" rx="4" fill="#47626f"/><path d="M252 96H262M252 108H262" stroke="#7c95a5" stroke-width="5" stroke-linecap="round"/><rect x="250" y="126" width="14" height="22" rx="4" fill="#1ba874"/>`;

/**
 * The guide borrows the bird, whose plane of 200 grows to 232 at scale 1.16; moved by 84 and 34 it
 * is centred on 200, 150. Names must stay unique, because each is a file name.
 */
export const articleCovers: Picture[] = [
  cover('daily', sky, house),
  cover('food', peach, onigiri),
  cover('traps', lemon, lookalikes),
  cover('seasons', pink, branch),
  cover('culture', sky, gate),
  cover('study', mint, notebook),
  cover('shopping', mint, bag),
  cover('health', sky, care),
  cover('travel', lemon, train),
  cover('safety', mint, helmet),
  cover('work', lilac, letter),
  cover('guide', lemon, `<g transform="translate(84 34) scale(1.16)">${bird({ eyes: 'happy', right: 120 })}</g>`),
  cover('cat', lilac, cat),
  cover('rain', sky, umbrella),
  cover('fireworks', night, fireworks, '#5b6fb5'),
  cover('bath', mint, bath, '#6fcfa6'),
  cover('maple', lemon, leaves),
  cover('mended-bowl', peach, mendedBowl),
  cover('soup', lemon, soup, '#ffb45e'),
  cover('door', lilac, door),
  cover('pond', mint, pond),
  cover('machine', lilac, machine),
];
