/*
 * Drives the wiki's screens through the router and the DOM, and checks both what they show and
 * what the demo site holds afterwards. Each test begins with a new demo site and a login; most
 * then open the wiki first, so that the form has a screen below to return to. The helpers look up
 * the site's data and the DOM anew at each call. Clicks and navigation only set things going, so
 * results are awaited with see or vi.waitFor before the next step.
 */
import { beforeEach, expect, test, vi } from 'vitest';
import { addPage, addSubwiki, wikisOf } from '../../../../../demo-site/data/wikis';
import type { DemoSite } from '../../../../../demo-site/site';
import { GREETING } from '../../../../../demo-site/text-filter';
import { beginSending } from '@/core/classes/arrived';
import { CoreEditorOffline } from '@/core/features/editor/services/editor-offline';
import { EDITOR_SITE_SCHEMA } from '@/core/features/editor/services/editor-offline-db';
import { USER_SITE_SCHEMA } from '@/core/features/user/services/user/schema';
import { CoreNavigator } from '@/core/services/navigator';
import { CoreSites } from '@/core/services/sites';
import { CoreSync } from '@/core/services/sync';
import { initializeDatabases } from '@/core/start-up/initialize-databases';
import { logIn, playConnection, useDemoSite } from '@/testing/demo-site';
import { usePages } from '@/testing/pages';
import { ADDON_MOD_WIKI_COMPONENT } from '../constants';
import { ADDON_MOD_WIKI_SCHEMA } from '../services/database';
import { AddonModWikiCreateLinkHandler } from '../services/handlers/create-link';
import { AddonModWikiOffline } from '../services/wiki-offline';
import { AddonModWikiLazyModule } from '../wiki-lazy.module';

/** "Our town, in our words" in the practice room, "My notebook" and "Maps & tales of each region". */
const COURSE = 90;
/**
 * Ids of course modules, which go into the path. The wiki behind a module has an id of its own:
 * 9335 leads to wiki 10335, and 9337 to wiki 10337.
 */
const CM = 9335;
const NOTEBOOKS = 9336;
const REGIONS = 9337;
const EDIT = 'mod_wiki_edit_page';
const TAKE = 'mod_wiki_get_page_for_editing';

let demoSite: DemoSite;

// The login comes last, as it needs the demo site made here, and databases that are ready.
beforeEach(async () => {
  demoSite = await useDemoSite({ schemas: [ADDON_MOD_WIKI_SCHEMA, EDITOR_SITE_SCHEMA, USER_SITE_SCHEMA] });
  usePages([{ path: 'main/home/mod_wiki', loadChildren: () => AddonModWikiLazyModule }]);
  await initializeDatabases();
  await logIn(demoSite, 'aino');
});

/**
 * Answers the params of the calls to one function, in the order they came. An empty list proves
 * that the site was not asked.
 */
const sent = (function_: string) =>
  demoSite.received.filter(({ name }) => name === function_).map(({ params }) => params);
/**
 * The exclamation mark only quiets the type check: an unknown title gives undefined. Where a page
 * is still to appear, the tests read it with ?. inside a wait.
 */
const pageOf = (title: string) => wikisOf(demoSite).pages.find((page) => page.title === title)!;
const form = (): HTMLElement | null => document.querySelector('page-addon-mod-wiki-edit');
/**
 * Screens further down the stack stay in the DOM, so the hidden ones have to be left out.
 * Otherwise a text could be found on a screen that nobody sees.
 */
const shown = (): HTMLElement | null =>
  document.querySelector('page-addon-mod-wiki-index:not(.ion-page-hidden, .ion-page-invisible)');
const see = (text: string) => vi.waitFor(() => expect(shown()?.textContent).toContain(text));
/** An alert is there before it can be answered. */
const shownAlert = (): HTMLElement | null => document.querySelector('ion-alert:not(.overlay-hidden)');
/**
 * Returns right after the click, while the saving still goes on. It throws if the form or its
 * button is not there.
 */
const save = () =>
  Array.from(form()!.querySelectorAll('ion-button'))
    .find(({ textContent }) => textContent.trim() === 'Save')!
    .click();
/**
 * Resolves when the screen has been opened, which can be before its data has come.
 */
const open = (path: string, params = {}, cmId = CM) =>
  CoreNavigator.navigate(`/main/home/mod_wiki/${COURSE}/${cmId}${path}`, { params });

/** The field for a text in another markup. */
const source = () =>
  vi.waitFor(() => form()?.querySelector<HTMLTextAreaElement>('textarea:not([hidden], [readonly])') ?? expect.fail());

/**
 * Replaces the whole text, once the editor is there to take it.
 */
async function write(text: string): Promise<void> {
  const area = (): HTMLElement | null | undefined =>
    form()?.querySelector<HTMLElement>('core-rich-text-editor [contenteditable=true]');
  await vi.waitFor(() => expect(area()).toBeTruthy());
  area()!.innerHTML = text;
  // Setting innerHTML fires no input event, so the editor has to be told of the change.
  area()!.dispatchEvent(new InputEvent('input', { bubbles: true }));
}

test('a page is changed', async () => {
  await open('');
  await see('written by all of us');
  await open('/edit', { pageId: pageOf('Q+A').id });
  await write('<p>Ask the harbour master</p>');
  save();
  await see('Ask the harbour master');
  // One save takes the page from version 1 to 2.
  expect(pageOf('Q+A')).toMatchObject({ version: 2, content: '<p>Ask the harbour master</p>' });
});

test('a page in another markup stays as it was written', async () => {
  const markup = '== Bridges & ferries ==\n* <<none>>\n';
  // Any format but 'html' makes the form use a plain field. This has to be set before the form
  // asks for the page.
  Object.assign(pageOf('Q+A'), { format: 'creole', content: markup });
  await open('');
  await see('written by all of us');
  await open('/edit', { pageId: pageOf('Q+A').id });
  const area = await source();
  expect(area.value).toBe(markup);
  // Read as HTML, '<two' would be an unfinished tag and get lost. As plain text it has to reach
  // the site unchanged.
  area.value += '<two';
  area.dispatchEvent(new InputEvent('input', { bubbles: true }));
  // Not awaited: leaving waits for canLeave, which in turn waits for the answer to the alert
  // below.
  void CoreNavigator.back();
  await vi.waitFor(() => expect(shownAlert()?.textContent).toContain('changes'));
  // The first button declines, so the form stays open and can still be saved.
  shownAlert()!.querySelector('button')!.click();
  await vi.waitFor(() => expect(document.querySelector('ion-alert')).toBeNull());
  save();
  await vi.waitFor(() => expect(pageOf('Q+A')).toMatchObject({ version: 2, content: `${markup}<two` }));
});

test('a page is created, and found even if the site says no more', async () => {
  await open('');
  await see('written by all of us');
  // The plus signs must come through the route as they are. Read as spaces, they would give the
  // page another title, and pageOf would not find it.
  await open('/edit', { pageTitle: 'C++', subwikiId: 21 });
  await write('<p>A language</p>');
  // Set only now, so that it hits the question that follows the creation. The form ignores this
  // failure and goes on with the new page's id and the wiki id it found while loading.
  demoSite.failNext('nope', { functionName: 'mod_wiki_get_page_contents' });
  save();
  await see('A language');
  await vi.waitFor(() => expect(form()).toBeNull());
  expect(pageOf('C++').content).toBe('<p>A language</p>');
});

test('a title with tags is only a text, wherever it is shown', async () => {
  // Put into the DOM as HTML, this title would make an iframe element, which the last check looks
  // for in the whole document.
  const title = '<iframe src="about:blank"></iframe>';
  const { id } = addPage(demoSite, pageOf('Welcome').subwiki, title, 'Look');
  await open('', { pageId: id });
  await see('Look');
  await see(title);
  shown()!.querySelector<HTMLElement>('ion-button:has([name=fas-map])')!.click();
  await vi.waitFor(() => expect(document.querySelector('ion-modal')?.textContent).toContain(title));
  await open('/edit', { pageId: id });
  await vi.waitFor(() => expect(form()?.textContent).toContain(title));
  expect(document.querySelector('iframe')).toBeNull();
});

test('who opens his first page again begins with what he wrote, also if the screen has not heard that it is there', async () => {
  const { id: userId } = demoSite.user('aino');
  const { instance: wikiId } = demoSite.module(NOTEBOOKS).module;
  addPage(demoSite, addSubwiki(demoSite, wikiId, 0, userId), 'My notebook', GREETING);
  // These are the ids from before the first page was there. With subwiki -1 the form cannot look
  // up the subwiki, so it searches the pages of this user and group for the title, finds the id,
  // and loads that page.
  const { groupId, subwikiId } = { groupId: 0, subwikiId: -1 };
  await open('/edit', { pageTitle: 'My notebook', wikiId, subwikiId, userId, groupId }, NOTEBOOKS);
  await vi.waitFor(() => expect(form()?.querySelector('[contenteditable=true]')?.textContent).toBe('HelloHallo'));
});

test('somebody else’s change is not overwritten without a question', async () => {
  await open('');
  await see('written by all of us');
  await open('/edit', { pageId: pageOf('Welcome').id });
  await write('<p>Mine</p>');
  // Changed on the site itself after the form has loaded, so the form still holds the earlier
  // version.
  Object.assign(pageOf('Welcome'), { version: 7, content: 'Theirs' });
  // The first save cannot find out the version and must stop with this message. The second one
  // learns of version 7 and has to ask; declining leaves the list of sent edits empty and the text
  // in the form.
  demoSite.failNext('sitemaintenance', { functionName: 'mod_wiki_get_page_for_editing', message: 'Not now' });
  for (const told of ['Not now', 'Somebody else has changed this page']) {
    save();
    await vi.waitFor(() => expect(shownAlert()?.textContent).toContain(told));
    shownAlert()!.querySelector('button')!.click();
    await vi.waitFor(() => expect(document.querySelector('ion-alert')).toBeNull());
  }
  expect([sent(EDIT), form()!.textContent]).toEqual([[], expect.stringContaining('Mine')]);
});

test('a change whose answer got lost is nobody else’s', async () => {
  await open('');
  await see('written by all of us');
  await open('/edit', { pageId: pageOf('Q+A').id });
  await write('<p>Ask the harbour master</p>');
  // The site carries out the edit, but the connection breaks before its answer arrives.
  demoSite.breaksAfter = EDIT;
  save();
  await vi.waitFor(() => expect(shownAlert()).toBeTruthy());
  demoSite.offline = false;
  shownAlert()!.querySelector('button')!.click();
  await vi.waitFor(() => expect(document.querySelector('ion-alert')).toBeNull());
  save();
  await see('Ask the harbour master');
  await vi.waitFor(() => expect(form()).toBeNull());
  // The first save made version 2 without the form hearing of it. The second finds 2 instead of 1,
  // sees that the page has the words it sent itself, and saves without a question, which makes 3.
  expect(pageOf('Q+A').version).toBe(3);
});

test('what was written without a connection is still there when somebody else has changed the page', async () => {
  const { id } = pageOf('Welcome');
  // The draft is found by the same key the form uses: 'id_' with its editor id, and the page id as
  // pageid. The last text differs from what the page says now, which shows that somebody has
  // changed it since.
  await CoreEditorOffline.saveDraft(
    'module',
    CM,
    'id_newcontent_editor',
    { pageid: id },
    'before',
    '<p>Mine</p>',
    '<p>As it was then</p>',
  );
  await open('');
  await see('written by all of us');
  await open('/edit', { pageId: id });
  await vi.waitFor(() => expect(form()?.querySelector('[contenteditable=true]')?.textContent).toBe('Mine'));
  expect(form()!.textContent).toContain('Somebody else has changed this page');
});

test('so is what was written in another markup', async () => {
  const { id } = Object.assign(pageOf('Q+A'), { format: 'creole' });
  const draft = ['before', 'When a<b', 'When a'] as const;
  await CoreEditorOffline.saveDraft('module', CM, 'id_newcontent_editor', { pageid: id }, ...draft);
  await open('');
  await see('written by all of us');
  await open('/edit', { pageId: id });
  const area = await source();
  // The field can be there before the draft is in it, hence the second wait.
  await vi.waitFor(() => expect(area.value).toBe('When a<b'));
});

test('whoever was slower with a title can choose another one, and keeps the text', async () => {
  await open('');
  await see('written by all of us');
  await AddonModWikiOffline.saveNewPage('Welcome', '<p>Mine</p>', 21, 10335);
  await open('/edit', { pageTitle: 'Welcome', subwikiId: 21 });
  await vi.waitFor(() => expect(form()?.querySelector('[contenteditable=true]')?.textContent).toBe('Mine'));
  // A title that came with the route cannot be edited. The field appears only after the site has
  // refused the title.
  expect(form()!.querySelector('ion-input')).toBeNull();
  save();
  await vi.waitFor(() => expect(shownAlert()?.textContent).toContain('already exists'));
  shownAlert()!.querySelector('button')!.click();
  const title = await vi.waitFor(() => (form()!.querySelector('ion-input input') as HTMLInputElement) ?? expect.fail());
  title.value = 'Welcome, too';
  title.dispatchEvent(new Event('input', { bubbles: true }));
  save();
  await vi.waitFor(() => expect(pageOf('Welcome, too')?.content).toBe('<p>Mine</p>'));
  // The page that waited as 'Welcome' must be gone too, although it was sent under another title.
  await vi.waitFor(async () => expect([form(), await AddonModWikiOffline.getAllNewPages()]).toEqual([null, []]));
});

test('a page that waits shows its latest text, though the site may have got an earlier one', async () => {
  // Subwiki, wiki, user and group, in the order the offline store takes them.
  const place = [21, 10335, 0, 0] as const;
  // Holds syncs back, so that the page keeps waiting on the device while it is looked at.
  CoreSync.blockOperation(ADDON_MOD_WIKI_COMPONENT, '21');
  await AddonModWikiOffline.saveNewPage('Q+A', '<p>My latest text</p>', ...place);
  // Notes an earlier text as sent without saying whether it arrived. The later text has to win on
  // the screen.
  const sent = await beginSending('<p>My first text</p>');
  await AddonModWikiOffline.noteSent('Q+A', sent, CoreSites.getCurrentSiteId(), ...place);
  await open('', { pageTitle: 'Q+A', subwikiId: 21 });
  await see('My latest text');
});

test('a title is not lost without a question', async () => {
  await open('');
  await see('written by all of us');
  await open('/edit', { subwikiId: 21 });
  const title = await vi.waitFor(() => (form()!.querySelector('ion-input input') as HTMLInputElement) ?? expect.fail());
  // The text stays untouched: a typed title alone must be enough for the question.
  title.value = 'How we dry fish';
  title.dispatchEvent(new Event('input', { bubbles: true }));
  void CoreNavigator.back();
  await vi.waitFor(() => expect(shownAlert()).toBeTruthy());
});

test('a form that is left while it loads lets go of its page', async () => {
  const intervals = vi.spyOn(window, 'setInterval');
  const answer = demoSite.fetch.bind(demoSite);
  await open('');
  await see('written by all of us');
  let goOn = (): void => undefined;
  const hasLeft = new Promise<void>((resolve) => {
    goOn = resolve;
  });
  // Replaced only after the wiki is on the screen, as from here on no request gets an answer until
  // goOn is called.
  demoSite.fetch = async (request) => {
    // the site takes its time
    await hasLeft;
    return answer(request);
  };
  await open('/edit', { pageId: pageOf('Welcome').id });
  // there is no text yet
  expect(form()!.querySelector('ion-button[disabled], ion-button.button-disabled')).toBeTruthy();
  // Can be awaited, unlike in the tests with a question: a form that is not ready leaves without
  // one.
  await CoreNavigator.back();
  await vi.waitFor(() => expect(form()).toBeNull());
  goOn();
  // the last call before the page is locked
  await vi.waitFor(() => expect(sent('mod_wiki_get_subwiki_files')).toHaveLength(1));
  await see('written by all of us');
  // After the files arrive, the form sees that it has been left and stops, so the page is not
  // taken for editing and no renewal starts. Other intervals may run, so they are told apart by
  // their time.
  expect([sent(TAKE), sent(EDIT), intervals.mock.calls.filter(([, time]) => time === 30000)]).toEqual([[], [], []]);
  // A form that was left must not block the subwiki again once its loading ends.
  expect(CoreSync.isBlocked(ADDON_MOD_WIKI_COMPONENT, 21)).toBe(false);
});

test('a page that is written offline in the wiki of a group is there, and goes later', async () => {
  await open('', {}, REGIONS);
  await see('two of them are the same');
  // Cut only after the wiki has been shown, so that its data is already on the device.
  playConnection('none');
  const link = { swid: String(pageOf('Our region').subwiki.id), title: 'Where they meet' };
  await AddonModWikiCreateLinkHandler.getActions([], '', link)[0].action(CoreSites.getCurrentSiteId());
  await write('<p>Below the mill</p>');
  save();
  await see('Below the mill');
  await see('have not been sent yet');
  // The link named just the subwiki and the title. The stored page still needs its group and wiki,
  // by which it is looked for later.
  expect(await AddonModWikiOffline.getAllNewPages()).toMatchObject([{ groupid: 91, wikiid: 10337 }]);
});
