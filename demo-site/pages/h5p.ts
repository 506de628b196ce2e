import { html } from '../http/messages';
import type { Page } from './page';

/** Number of taps that complete the site's example. */
const GOAL = 2;

/**
 * A simple version of the site's own player. It behaves in the same way for an app: it shows the content in a frame,
 * reports its height, and sends the user's results on request.
 */
export const h5pPlayer: Page = ({ site, url: { searchParams }, user }) => {
  const contextId = /pluginfile\.php\/(\d+)/.exec(searchParams.get('url') ?? '')?.[1];
  const component = searchParams.get('component');
  const tracking = component &&
    user && {
      component,
      id: `${site.url}/xapi/activity/${contextId}`,
      agent: { objectType: 'Agent', account: { homePage: site.url, name: String(user.id) } },
    };
  return html(`<!doctype html><title>H5P</title><meta name="viewport" content="width=device-width">
<style>body { margin: 0 } button { display: block; width: 100%; padding: 40px; font: 24px system-ui }</style><button>Taps on the site: 0</button><script>
const tracking = ${JSON.stringify(tracking ?? null).replaceAll('<', '\\u003c')};
let taps = 0;
document.querySelector('button').onclick = ({ target }) => {
  target.textContent = 'Taps on the site: ' + ++taps;
  if (!tracking || taps !== ${GOAL}) return;
  const result = { score: { raw: taps, max: taps }, completion: true, success: true };
  parent.postMessage({
    environment: 'kestroapp', context: 'h5p', action: 'xapi_post_statement', component: tracking.component,
    statements: [{ actor: tracking.agent, verb: { id: 'http://adlnet.gov/expapi/verbs/completed' }, object: { id: tracking.id }, result }],
  }, '*');
};
parent.postMessage({ context: 'h5p', action: 'resize', scrollHeight: document.body.scrollHeight }, '*');
</script>`);
};
