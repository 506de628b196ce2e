/** Drawings for texts. Their colours can be seen on light and dark pages. */
const drawing = (
  body: string,
): string => `<svg xmlns="http://www.w3.org/2000/svg" width="640" height="260" viewBox="0 0 640 260">
  <rect width="640" height="260" rx="12" fill="#eef2f7"/>${body}</svg>`;

const GROUND =
  '<path d="M0 200h120v60H0zM520 200h120v60H520z" fill="#8c7b6b"/><path d="M120 236h400v24H120z" fill="#7fa8c4"/>';

/** A beam under a load: pressed together above, pulled apart below. */
export const BEAM = drawing(`${GROUND}
  <path d="M90 168q230 60 460 0v26q-230 60-460 0z" fill="#c9a227"/>
  <path d="M296 70h48v76h-48zM320 190l-18-32h36z" fill="#2b388f"/>
  <g fill="#9a3b1f"><path d="M190 168h44v-9l20 14-20 14v-9h-44zM450 168h-44v-9l-20 14 20 14v-9h44z"/>
  <path d="M254 226h-44v-9l-20 14 20 14v-9h44zM386 226h44v-9l20 14-20 14v-9h-44z"/></g>`);

/** An arch with its keystone. */
export const ARCH = drawing(`${GROUND}
  <g fill="#a99884" stroke="#eef2f7" stroke-width="4">
  ${[0, 1, 2, 3, 4, 5, 6, 7, 8]
    .map((stone) => {
      const at = (radius: number, angle: number): string =>
        `${(320 - radius * Math.cos(angle)).toFixed(1)} ${(230 - radius * Math.sin(angle)).toFixed(1)}`;
      const from = (stone * Math.PI) / 9;
      const to = ((stone + 1) * Math.PI) / 9;
      return `<path d="M${at(200, from)}L${at(200, to)}L${at(150, to)}L${at(150, from)}z"${stone === 4 ? ' fill="#c0392b"' : ''}/>`;
    })
    .join('')}</g>`);

/** A truss: triangles that cannot lean. */
export const TRUSS = drawing(`${GROUND}
  <g fill="none" stroke="#2b388f" stroke-width="9" stroke-linejoin="round">
  <path d="M90 196h460L473 96H167z"/><path d="M167 96l76 100 77-100 77 100 76-100"/></g>`);

/** A deck that hangs from a cable. */
export const CABLES = drawing(`${GROUND}
  <path d="M176 40h14v196h-14zM450 40h14v196h-14z" fill="#5b6472"/><path d="M40 186h560v12H40z" fill="#9a3b1f"/>
  <path d="M20 190Q110 130 183 44Q320 250 457 44Q530 130 620 190" fill="none" stroke="#2b388f" stroke-width="5"/>
  <g stroke="#2b388f" stroke-width="2">${[0, 1, 2, 3, 4, 5, 6, 7, 8]
    .map((rope) => {
      const x = 215 + rope * 26;
      const along = (x - 183) / 274;
      return `<path d="M${x} ${(44 + 412 * along * (1 - along)).toFixed(0)}V186"/>`;
    })
    .join('')}</g>`);
