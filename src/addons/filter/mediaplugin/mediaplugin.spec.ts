/*
 * Checks what becomes of media in a text: which videos turn into YouTube frames, which elements
 * get a player of the app, that an id brings no styles into the page, and how a player's height
 * follows its video. The tests call the singletons directly, with `parse` turning markup into
 * elements whose attributes can be compared. The last test covers the frames of interactive
 * content, which have a filter of their own.
 */
import { TestBed } from '@angular/core/testing';
import { expect, it, vi } from 'vitest';
import { AddonFilterDisplayH5PHandler } from '@/addons/filter/displayh5p/services/handlers/displayh5p';
import { AddonFilterMediaPluginHandler } from './services/handlers/mediaplugin';
import {
  AddonFilterMediaPluginVideoJS,
  AddonFilterMediaPluginVideoJSService,
  type SizedPlayer,
} from './services/videojs';

function parse(html: string): HTMLElement {
  const element = document.createElement('div');
  element.innerHTML = html;
  return element;
}

it('shows a video from YouTube in a frame', () => {
  // The JSON stands in `data-setup-lazy` with no `data-setup`, so `readSetup` has to take its
  // second choice. Single quotes enclose it because JSON is full of double ones.
  const setup = (technology: string): string =>
    `<video id="v" class="video-js" data-setup-lazy='${JSON.stringify({
      techOrder: [technology],
      sources: [{ type: 'video/youtube', src: 'https://www.youtube.com/watch?v=abcdefghijk' }],
    })}'></video>`;
  const frame = parse(AddonFilterMediaPluginHandler.filter(setup('youtube'))).firstElementChild as HTMLIFrameElement;
  expect(frame.src).toMatch(/youtube.*\/embed\/abcdefghijk/);
  expect([frame.id, frame.width, frame.height]).toEqual(['v', '100%', '300']);
  // The address is the same, but only the first entry of `techOrder` counts, so the video stays.
  expect(parse(AddonFilterMediaPluginHandler.filter(setup('html5'))).firstElementChild?.tagName).toBe('VIDEO');
});

// An Ogg video with an MP4 beside it needs no player. The third row has a query after the
// extension, and the fourth has nothing but its type to go by.
it.each([
  ['<audio class="video-js" data-setup="{}" src="a.mp3"></audio>', false],
  ['<video class="video-js"><source src="a.ogv"><source src="a.mp4" type="video/mp4"></video>', false],
  ['<video class="video-js" src="https://s.example/a.ogv?token=1"></video>', true],
  ['<video class="video-js"><source target-src="a" type="video/ogg"></video>', true],
  ['<audio class="video-js" src="a.oga"></audio>', false],
])('%s needs a player of the app: %s', (html, needsPlayer) => {
  // Keeps the real player from being loaded. The handler calls `createPlayer` without waiting, so
  // the calls can be counted right after `handleHtml`.
  const createPlayer = vi
    .spyOn(TestBed.inject(AddonFilterMediaPluginVideoJSService), 'createPlayer')
    .mockResolvedValue();
  const container = parse(html);
  const media = container.firstElementChild!;
  AddonFilterMediaPluginHandler.handleHtml(container);
  expect([createPlayer.mock.calls.length, media.className]).toEqual(needsPlayer ? [1, 'video-js'] : [0, '']);
  expect(media.hasAttribute('data-setup')).toBe(false);
});

it.each(['id="a{}body{color:red}b"', `data-setup='{"id":"a{}body{color:red}b"}'`])(
  'a video with %s brings no styles for the app',
  async (attribute) => {
    const text = parse(`<video ${attribute} width="300" src="data:video/ogg,"></video>`);
    const video = text.querySelector('video')!;
    document.body.append(text);
    await AddonFilterMediaPluginVideoJS.createPlayer(video);
    // players of other tests have some, too
    const styles = Array.from(document.querySelectorAll('.vjs-styles-dimensions'), (style) => style.textContent).join();
    (await AddonFilterMediaPluginVideoJS.findPlayer(video))!.dispose();
    // The width proves that the player has written a style sheet at all; without it, the missing
    // `body` would prove nothing.
    expect([styles.includes('width: 300px'), styles.includes('body')]).toEqual([true, false]);
  },
);

// 400 by 200 at a width of 300 gives 300 * 200 / 400 = 150. A height of 150.5 is within one pixel
// of that and stays, as does a player as wide as its video or one whose video has no size yet.
it.each([
  [400, 200, 300, 0, 150],
  [400, 200, 300, 150.5, undefined],
  [300, 200, 300, 0, undefined],
  [0, 0, 300, 0, undefined],
])('a video of %i by %i in a player of %i by %f', (videoWidth, videoHeight, width, height, expected) => {
  const setHeight = vi.fn();
  const player = { videoWidth, videoHeight, currentWidth: width, currentHeight: height };
  // The service reads sizes through methods, so each number becomes a function that returns it.
  const functions = Object.fromEntries(Object.entries(player).map(([name, value]) => [name, () => value]));
  AddonFilterMediaPluginVideoJS.fixVideoJSPlayerSize({ ...functions, height: setHeight } as unknown as SizedPlayer);
  expect(setHeight.mock.calls.flat()).toEqual(expected ? [expected] : []);
});

// A height of 300 is raised to 400px, one of 600 gets no style, and a height in the style is kept.
it.each([
  ['height="300"', '400px'],
  ['height="600"', ''],
  ['style="height: 500px"', '500px'],
])('interactive content with %s has room', (size, height) => {
  const text = AddonFilterDisplayH5PHandler.filter(
    `<iframe class="h5p-player" src="https://s.example/embed.php?id=1" ${size}></iframe>`,
  );
  const frame = parse(text).firstElementChild as HTMLIFrameElement;
  expect([frame.style.height, frame.src]).toEqual([height, 'https://s.example/embed.php?id=1&preventredirect=false']);
});
