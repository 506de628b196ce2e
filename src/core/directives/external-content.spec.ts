/*
 * Checks how elements get the address of a file, and when that changes between the online one and
 * the device's copy. Each test first sets up a file pool with `usePool`, then renders a template
 * through `show`, which resolves once the directives in it are ready. From there a test drives the
 * pool, by running its queue, downloading or deleting, and reads the attributes of the rendered
 * elements. Changes that follow a pool event arrive later, so they are awaited with `vi.waitFor`.
 */
import { expect, it, vi } from 'vitest';
import { CorePromisedValue } from '@/core/classes/promised-value';
import { CoreFilepool } from '@/core/services/filepool';
import { type PoolTest, usePool } from '@/core/services/filepool/testing';
import { CoreUrlUtils } from '@/core/services/url-utils';
import { CoreDirectivesRegistry } from '@/core/singletons/directives-registry';
import { localUrls } from '@/device';
import { playConnection } from '@/testing/demo-site';
import { showTemplate } from '@/testing/templates';
import { CoreExternalContentDirective } from './external-content';
import { CoreFormatTextDirective } from './format-text';

/** Shows elements with the addresses of the site's files in them. */
async function show(template: string, url: string) {
  const loads: string[] = [];
  const fixture = showTemplate(
    template,
    class {
      /**
       * The right-hand `url` is the parameter of `show`, as a field can't be reached by its bare
       * name in an initializer.
       */
      url = url;
      isShown = true;
      onLoad = (name: string) => void loads.push(name);
    },
  );
  const element = fixture.nativeElement as HTMLElement;
  await CoreDirectivesRegistry.waitDirectivesReady(element, '[core-external-content]', CoreExternalContentDirective);
  await CoreDirectivesRegistry.waitDirectivesReady(element, 'core-format-text', CoreFormatTextDirective);
  return {
    fixture,
    loads,
    // Searches anew at every call, so it also finds elements that were replaced meanwhile. The `!`
    // only quiets the compiler: without a match the result is null, which the test on removed
    // files relies on.
    find: <T extends Element = HTMLElement>(selector: string): T => element.querySelector<T>(selector)!,
  };
}

/** Shows a text of the site. */
const showText = (text: string) => show('@if (isShown) { <core-format-text [text]="url"></core-format-text> }', text);

/** The files that are still to be downloaded, and those that were. */
async function queue(pool: PoolTest, url: string): Promise<unknown[]> {
  // The count is read after the first answer has come. `[false, 1]` means that the file isn't
  // being downloaded and that one request was sent in all.
  return [await CoreFilepool.isFileDownloadingByUrl(pool.siteId, url), pool.sent.length];
}

const LOCAL = /^http:\/\/localhost.*_local/;

it("an image changes to the device's copy as soon as there is one, and back when that is deleted", async () => {
  const pool = await usePool();
  const url = pool.addFile('a.svg', '<svg xmlns="http://www.w3.org/2000/svg"/>');
  const { find, fixture } = await show(
    '@if (isShown) { <img core-external-content [src]="url" (onLoad)="onLoad(\'image\')"> }',
    url,
  );
  const image = find<HTMLImageElement>('img');
  // The online address contained no "#", so the directive has added its own anchor. An address
  // that has one already keeps it, as the video test shows.
  expect(image.src).toMatch(/a\.svg.*#zuvuzivoruro-embedded$/);
  expect(image.dataset['originalSrc']).toBe(url);

  await CoreFilepool.processQueue();
  await vi.waitFor(() => expect(image.src).toMatch(LOCAL));
  // Taken after the first download, so that an equal count further down proves that the deletion
  // caused no new request.
  const sent = pool.sent.length;

  await CoreFilepool.removeFileByUrl(pool.siteId, url);
  await vi.waitFor(() => expect(image.src).toMatch(/^https:\/\/demo.example.*a\.svg/));
  expect(await queue(pool, url)).toEqual([false, sent]);

  await CoreFilepool.downloadUrl(pool.siteId, url);
  await vi.waitFor(() => expect(image.src).toMatch(LOCAL));
  // Destroys the directive, which stops its watcher. `image` still refers to the detached element,
  // so its address can be read after the next deletion.
  fixture.componentInstance.isShown = false;
  fixture.changeDetectorRef.markForCheck();
  await fixture.whenStable();
  await CoreFilepool.removeFileByUrl(pool.siteId, url);
  expect(image.src).toMatch(LOCAL);
});

it('an image keeps the address of the site until the device can serve its copy', async () => {
  const pool = await usePool();
  // Stays pending until the test resolves it, which holds the directive at the point where it has
  // a local address but doesn't use it yet.
  const serving = new CorePromisedValue<void>();
  vi.spyOn(localUrls, 'ready').mockReturnValue(serving);
  const { find } = await show('<img core-external-content [src]="url">', pool.addFile('a.svg'));
  const image = find<HTMLImageElement>('img');
  await CoreFilepool.processQueue();
  // Without this wait, the next check could pass merely because the directive hadn't got that far.
  await vi.waitFor(() => expect(localUrls.ready).toHaveBeenCalled());
  expect(image.src).not.toMatch(LOCAL);
  serving.resolve();
  await vi.waitFor(() => expect(image.src).toMatch(LOCAL));
});

it('a text that is gone asks for nothing any more', async () => {
  const pool = await usePool();
  const url = pool.addFile('a.svg');
  await CoreFilepool.downloadUrl(pool.siteId, url);
  const { find, fixture } = await showText(`<img src="${url}">`);
  const image = find<HTMLImageElement>('img');
  expect(image.src).toMatch(LOCAL);
  fixture.componentInstance.isShown = false;
  fixture.changeDetectorRef.markForCheck();
  await fixture.whenStable();

  await CoreFilepool.removeFileByUrl(pool.siteId, url);
  expect(image.src).toMatch(LOCAL);
  // The one request is the download made before the text was shown.
  expect(await queue(pool, url)).toEqual([false, 1]);
});

it('leaves addresses alone that are no files of the site', async () => {
  await usePool();
  const page = 'https://school.example/page';
  const { find, loads } = await show(
    `
    <a core-external-content [href]="url"></a><a core-external-content href="#top"></a>
    <img core-external-content src="data:image/gif;base64,R0lGODlhAQABAAAAACwAAAAAAQABAAA=" (onLoad)="onLoad('data')">`,
    page,
  );
  // The page is no file of the site and "#top" is no web address, so both stay as they are. The
  // data image needs no loading, so its `onLoad` comes at once.
  expect([find('a').getAttribute('href'), find('a + a').getAttribute('href'), loads]).toEqual([page, '#top', ['data']]);
});

it('gives no link an address that others must not get', async () => {
  const pool = await usePool();
  const url = pool.addFile('a.pdf');
  const { find } = await show('<a core-external-content [href]="url">a</a>', url);
  expect(find('a').getAttribute('href')).toBe(CoreUrlUtils.unfixPluginfileURL(url));
});

it("replaces the addresses in any element's own style", async () => {
  const pool = await usePool();
  const url = pool.addFile('a.png');
  await CoreFilepool.downloadUrl(pool.siteId, url);
  // Both spellings share one lower-case key, so two addresses in the style lead to a single
  // lookup, and both get its result. The browser writes them back in double quotes, whichever
  // quotes the text had.
  const { find } = await showText(`<p style="background: url('${url}'), url(${url.toUpperCase()})">x</p>`);
  const local = 'http://localhost[^")]+';
  const style = new RegExp(`^background: url\\("${local}"\\), url\\("${local}"\\);$`);
  await vi.waitFor(() => expect(find('p').getAttribute('style')).toMatch(style));
});

it('hands no token to a server in whose address one of the site stands, and shows it to nobody', async () => {
  const url = (await usePool()).addFile('a.png');
  const other = 'https://elsewhere.example/';
  // Here the address of the site is only part of a longer one, or stands in plain text, or the
  // style has a "--" outside its texts, in which case it is left entirely unchanged.
  const styles = [
    `background: url(//elsewhere.example/${url})`,
    `background: url("${other}?'${url}'")`,
    `background: url("${other}?url(${url})")`,
    `--a: '${other}?"${url}"'; background: image-set(var(--a) 1x)`,
    `--a: /* " */ "${other}?" /* "${url}" */`,
    `quotes: "${url}" "url("; list-style-type: "${url}"`,
    `background: url("${url}") var(--b)`, // where "--b" ends within a text, browsers take what follows for a part of it
  ];
  const { find } = await showText(
    `${styles.map((style) => `<i style="${style.replaceAll('"', '&quot;')}">x</i>`).join('')}<b style="background: url(${url})">x</b>`,
  );
  // The last element is the counterpart with a plain address, which must get a token. It then has
  // to be the only one in the whole text.
  await vi.waitFor(() => expect(find('b').getAttribute('style')).toContain('token'));
  expect(find('b').parentElement!.innerHTML.match(/token/g)).toHaveLength(1);
});

it('downloads subtitles of another server, which browsers would not load', async () => {
  await usePool();
  const url = 'https://elsewhere.example/a.vtt';
  // Kept before the spy is set, as calling `window.fetch` inside the mock would call the mock
  // again.
  const { fetch } = window;
  vi.spyOn(window, 'fetch').mockImplementation(async (input, init) =>
    new Request(input).url === url ? new Response('WEBVTT') : fetch(input, init),
  );
  const { find } = await showText(`<video><track src="${url}"></video>`);
  await vi.waitFor(() => expect(find<HTMLTrackElement>('track').src).toMatch(LOCAL));
});

it('removes the files of a site that lets nobody download', async () => {
  const { site, addFile } = await usePool();
  site.setInfo({ ...site.getInfo()!, downloadfiles: 0 });
  const { find } = await showText(
    `<b>x</b><img src="${addFile('a.png')}"><img id="other" src="https://a.example/a.png">`,
  );
  // Only the file of the site is removed; the image of another server stays.
  expect([find('img:not([id])'), find('#other')]).toEqual([null, expect.any(HTMLImageElement)]);
});

it.each([
  ['wifi', true],
  ['cellular', false],
] as const)('downloads a video that somebody plays, on %s: %s', async (connection, isQueued) => {
  const pool = await usePool();
  const url = pool.addFile('a.mp4');
  // on mobile data, files of unknown size are not downloaded by themselves
  playConnection('cellular');
  pool.demoSite.hidesFileSizes = true;
  const { find } = await showText(`<video><source src="${url}" type="video/quicktime"></video>`);
  // The original `source` has its address in `target-src`, so this selector finds the copy that
  // was put before it.
  const copy = find<HTMLSourceElement>('source[src]');
  expect([copy.type, copy.nextElementSibling?.getAttribute('target-src')]).toEqual(['video/mp4', `${url}#t=0.001`]);
  expect(copy.src).toMatch(/token=\w+#t=0\.001$|tokenpluginfile.*#t=0\.001$/);

  // The connection counts at the moment of playing, so it is switched after the text was shown on
  // mobile data.
  playConnection(connection);
  // The event alone doesn't start the video, so it still counts as not started and may change to
  // the downloaded copy.
  find('video').dispatchEvent(new Event('play'));
  if (isQueued) await vi.waitFor(() => expect(find<HTMLSourceElement>('source').src).toMatch(LOCAL));
  else expect(await queue(pool, url)).toEqual([false, 0]);
  // A new copy takes the place of the former one, so there remain one copy and the original.
  expect(find('video').querySelectorAll('source')).toHaveLength(2);
});
