/*
 * Tests how file resources are shown, described, downloaded and opened, against a demo site that
 * is set up anew before each test. The first two groups build small module objects by hand and
 * check the rules for frames, embedding, status and details. The later tests take real modules of
 * the demo site, register the prefetch handler, and switch the connection on and off to see
 * whether a file comes from the device or from the site.
 */
import { beforeEach, describe, expect, it } from 'vitest';
import type { DemoSite } from '../../../../demo-site/site';
import type { CoreSite } from '@/core/classes/site/site';
import { CoreConstants } from '@/core/constants';
import { addPrefetchHandlers, useCourses } from '@/core/features/course/testing';
import { CoreCourse } from '@/core/features/course/services/course';
import type { CoreCourseModuleContentFile, CoreCourseModuleData } from '@/core/features/course/types';
import { CoreFile } from '@/core/services/file';
import { playConnection } from '@/testing/demo-site';
import { determineStatus } from './services/handlers/determine-status';
import { AddonModResourceModuleHandler } from './services/handlers/module';
import { AddonModResourcePrefetchHandler } from './services/handlers/prefetch';
import { AddonModResourceHelper } from './services/resource-helper';

const PRACTICE = 90;
const DOCUMENT = 9363;
const WORKSHEET = 9364;
const {
  DOWNLOADED,
  NOT_DOWNLOADED,
  OUTDATED,
  RESOURCELIB_DISPLAY_AUTO: AUTO,
  RESOURCELIB_DISPLAY_EMBED: EMBED,
  RESOURCELIB_DISPLAY_OPEN: OPEN,
} = CoreConstants;
let demoSite: DemoSite, site: CoreSite;
beforeEach(async () => {
  // The parentheses make this an assignment to the two outer variables; a statement that starts
  // with a brace would be read as a block.
  ({ demoSite, site } = await useCourses('aino'));
});

/**
 * Both builders fill in the least that the code under test reads, and `more` comes last so that a
 * row can override any default.
 */
const file = (more: Partial<CoreCourseModuleContentFile>) =>
  ({ filename: 'a.txt', filepath: '/', fileurl: 'https://s/a.txt', ...more }) as CoreCourseModuleContentFile;
const resource = (more: Partial<CoreCourseModuleData>) =>
  ({ id: DOCUMENT, course: PRACTICE, modname: 'resource', ...more }) as CoreCourseModuleData;

describe('the way in which a file is shown', () => {
  it.each([
    ['index.html', AUTO, [true, false]],
    ['page.xhtml', OPEN, [true, false]],
    ['a.png', AUTO, [false, true]],
    ['a.png', EMBED, [false, true]],
    ['a.png', OPEN, [false, false]],
    ['a.zip', EMBED, [false, false]],
  ])('%s with display %s: in a frame, embedded %j', (filename, display, shown) => {
    // There is no `contentsinfo` here, so both methods judge by the extension of the first file
    // name. `a.png` with OPEN gives false twice: it is no page, and OPEN is neither AUTO nor
    // EMBED. `a.zip` has a fitting display, but its type can't be embedded.
    const module = resource({ contents: [file({ filename })] });
    expect([
      AddonModResourceHelper.isDisplayedInIframe(module),
      AddonModResourceHelper.isDisplayedEmbedded(module, display),
    ]).toEqual(shown);
  });

  it.each([
    [{ contentsinfo: { repositorytype: 'x' } }, OUTDATED],
    [{ contentsinfo: { repositorytype: '' } }, DOWNLOADED],
    [{ contents: [file({ isexternalfile: true })] }, OUTDATED],
    [{ contents: [file({})] }, DOWNLOADED],
  ])('%j once downloaded is %s', (module, status) => {
    // Each row is tried with both stored statuses, because an external file may only turn
    // DOWNLOADED into OUTDATED. NOT_DOWNLOADED has to come back unchanged in every row.
    expect([DOWNLOADED, NOT_DOWNLOADED].map((stored) => determineStatus(resource(module as object), stored))).toEqual([
      status,
      NOT_DOWNLOADED,
    ]);
  });
});

describe('what is told of a file', () => {
  const all = 'a:3:{s:8:"showsize";i:1;s:8:"showtype";i:1;s:8:"showdate";i:1;}';

  it.each([
    [300, /^2\.9 KB · Text file · Uploaded .+$/],
    [301, /^2\.9 KB · Text file · Modified .+$/],
  ])('changed after %s seconds: %s', async (seconds, text) => {
    demoSite.module(DOCUMENT).module.record = { displayoptions: all };
    // The size is summed over both files: 1000 + 2000 = 3000 bytes, which is 2.9 KB. The dates
    // come from the first file only. A change after exactly 300 seconds still counts as part of
    // the upload, and one second more makes it a modification.
    const contents = [
      file({ filesize: 1000, timecreated: 1e9, timemodified: 1e9 + seconds }),
      file({ filesize: 2000 }),
    ];
    expect(await AddonModResourceHelper.getAfterLinkDetails(resource({ contents }), PRACTICE)).toMatch(text);
  });

  it.each([JSON.stringify({ displayoptions: all }), '""', 'null', '{'])(
    'is nothing when the site says so: %s',
    async (customdata) => {
      // The empty list of received requests matters as much as the empty text: once `customdata`
      // is there, even as `null` or broken JSON, the site must not be asked for the resource. The
      // first row turns on size, type and date but brings no `filedetails`, so there is nothing to
      // print.
      expect([
        await AddonModResourceHelper.getAfterLinkDetails(resource({ customdata }), PRACTICE),
        demoSite.received,
      ]).toEqual(['', []]);
    },
  );
});

describe('a page with neighbours', () => {
  let module: CoreCourseModuleData;
  beforeEach(async () => {
    await addPrefetchHandlers(site, AddonModResourcePrefetchHandler);
    module = await CoreCourse.getModule(WORKSHEET, PRACTICE);
    // The first file counts as the main one, so `answer.html` is moved to the front.
    module.contents!.sort((one) => (one.filename === 'answer.html' ? -1 : 0));
  });

  it('lies among them on the device', async () => {
    await AddonModResourcePrefetchHandler.download(module, PRACTICE);
    // Sorted again, since the download may have read the contents anew and put them back in the
    // order of the site.
    module.contents!.sort((one) => (one.filename === 'answer.html' ? -1 : 0));
    playConnection('none');
    const src = await AddonModResourceHelper.getIframeSrc(module);
    expect(src).toMatch(/_local.*\/more\/answer\.html$/);
    await CoreFile.removeExternalFile(src); // as if the device had been full
    // The file is gone from the folder now, so the lookup fails, and with a connection the address
    // on the site is used instead.
    playConnection('wifi');
    expect(await AddonModResourceHelper.getIframeSrc(module)).toMatch(/^https:\/\/demo\.example\/.*answer\.html/);
  });

  it('comes from the site before, and not at all offline', async () => {
    expect(await AddonModResourceHelper.getIframeSrc(module)).toMatch(/^https:\/\/demo\.example\/.*answer\.html/);
    playConnection('none');
    await expect(AddonModResourceHelper.getIframeSrc(module)).rejects.toThrow();
    // Without a `url` there is no folder to look in, so this fails before the device or the
    // network is tried, with its own message.
    await expect(AddonModResourceHelper.getIframeSrc({ ...module, url: undefined })).rejects.toThrow(
      'No contents available in module',
    );
  });
});

it('can be opened from the list once it is on the device, unless it is a page', async () => {
  await addPrefetchHandlers(site, AddonModResourcePrefetchHandler);
  const buttons = async () =>
    Promise.all(
      [DOCUMENT, WORKSHEET].map(async (id) => {
        const module = await CoreCourse.getModule(id, PRACTICE);
        // The result is turned round: true means that the button can be seen.
        return !(await AddonModResourceModuleHandler.getData(module, PRACTICE)).button?.hidden;
      }),
    );
  expect(await buttons()).toEqual([false, false]);
  for (const id of [DOCUMENT, WORKSHEET])
    await AddonModResourcePrefetchHandler.download(await CoreCourse.getModule(id, PRACTICE), PRACTICE);
  // Both are on the device now, but the button of the worksheet stays hidden because its main file
  // is a web page, which needs the frame of the activity page.
  expect(await buttons()).toEqual([true, false]);
});
