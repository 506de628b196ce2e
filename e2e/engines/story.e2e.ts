/*
 * Runs the same long story in Firefox and in WebKit: a learner logs in, uses a page, a folder and
 * three kinds of exercises, and then goes on after the server has been shut down. What the
 * exercises send is checked in the calls that the site has received. The last part depends on the
 * earlier ones, as it opens a file downloaded at the beginning.
 */
import { expect } from '@playwright/test';
import { firefox } from './firefox';
import { test } from './test';
import { webkit } from './webkit';

for (const engine of [firefox, webkit]) {
  test.describe(engine.name, () => {
    test.use({ engine });
    // The engine's tests are skipped, not failed, on a machine that doesn't have the browser.
    test.skip(!engine.isInstalled);

    test('somebody learns, and goes on without a line', async ({ phone, server: { url, site, server } }) => {
      test.setTimeout(170_000);
      const activity = (path: string): Promise<void> => phone.open(`${url}/main/home/${path}`);
      // Looks at the latest call of this name and tries again until its parameters contain the
      // text, as the app may send several calls, and some time after the tap.
      const sent = (name: string, text: string): Promise<void> =>
        expect
          .poll(() => JSON.stringify(site.received.findLast((call) => call.name === name)?.params), { timeout: 40_000 })
          .toContain(text);

      await phone.open(url);
      // in the other engine, the app behaves as on an iPhone, where it has no introduction
      if (engine === firefox) await phone.tap('I’m a learner');
      await phone.write('Your site’s address', site.url);
      await phone.tap('Continue');
      await phone.write('Username', 'aino');
      await phone.write('Password', 'quince');
      await phone.tap('Log in');
      await phone.read('My courses');

      await activity('mod_page/90/9361');
      await phone.read('Press a beam and it bends.');

      await activity('mod_folder/90/9368');
      await phone.tap('Download');
      // The name has characters with a meaning in addresses, such as # and %, so it shows whether
      // they are escaped.
      await phone.tap('Arch #3 & café, 100%.txt');
      await phone.inNewTab(() => phone.read('The first'));

      await activity('mod_h5pactivity/90/9400');
      await phone.within(['core-h5p-iframe iframe', 'iframe', 'iframe'], async () => {
        // Each tap must make the old label disappear: "Taps: 0" has to go before "Taps: 1" is
        // looked for.
        for (const taps of [0, 1, 2]) await phone.tapAway(`Taps: ${taps}`);
      });
      await sent('core_xapi_statement_post', 'raw');

      await activity('mod_scorm/90/9280');
      await phone.tap('Enter');
      await phone.within(['#scorm_object', 'iframe'], () => phone.tapAway('The lower one'));
      await sent('mod_scorm_insert_scorm_tracks', 'question1');

      await activity('mod_quiz/90/9083');
      await phone.tap('Attempt quiz');
      await phone.write('Answer:', 'bottom');
      await phone.tap('Next');
      await phone.tap('Submit');
      await phone.tap('Submit all and finish');
      await phone.tap('OK');
      await sent('mod_quiz_process_attempt', 'bottom');

      // tries again, as the files of the app are only stored some time after its start
      await expect(async () => {
        expect(await phone.run(async () => !!(await caches.match('/')))).toBe(true);
      }).toPass({ timeout: 60_000 });
      server.close();
      // Closing the server just refuses new connections. Those that are still open have to be cut
      // as well, or the browser could go on using them.
      server.closeAllConnections();
      await activity('mod_folder/90/9368');
      await phone.see('Downloaded');
      await phone.tap('Arch #3 & café, 100%.txt');
      await phone.inNewTab(() => phone.read('The first'));
    });
  });
}
