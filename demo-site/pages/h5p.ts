import { html } from '../http/messages';
import type { Page } from './page';

/** The site's own player, as far as an app can tell: a content in a frame, which says how high it is. */
export const h5pPlayer: Page = () => html(`<!doctype html><title>H5P</title><meta name="viewport" content="width=device-width">
<style>body { margin: 0 } button { display: block; width: 100%; padding: 40px; font: 24px system-ui }</style><button>Taps on the site: 0</button><script>
let taps = 0;
document.querySelector('button').onclick = ({ target }) => target.textContent = 'Taps on the site: ' + ++taps;
parent.postMessage({ context: 'h5p', action: 'resize', scrollHeight: document.body.scrollHeight }, '*');
</script>`);
