/*
 * Runs the editor in a browser inside a small form, with key presses and clicks, and compares the
 * value of the form control with the expected HTML. Opening the page waits until the text can be
 * edited, and typing starts at its end. The groups cover writing, texts of the site that must come
 * back unchanged, and drafts, where a page is often destroyed and opened again to see what was
 * kept. The helpers share one fixture variable, so they act on the page that was opened last.
 */
import { Component } from '@angular/core';
import { type ComponentFixture, TestBed } from '@angular/core/testing';
import { FormControl, ReactiveFormsModule } from '@angular/forms';
import { Router } from '@angular/router';
import { onTestFinished, beforeEach, describe, expect, it, test, vi } from 'vitest';
import { userEvent } from 'vitest/browser';
import { CoreConstants } from '@/core/constants';
import { CoreFileUploaderHelperProvider } from '@/core/features/fileuploader/services/fileuploader-helper';
import { CoreConfig } from '@/core/services/config';
import { toSafeElement } from '@/core/services/dom-utils/safe-html';
import { CoreFilepoolProvider } from '@/core/services/filepool';
import { CoreSites } from '@/core/services/sites';
import { CoreForms } from '@/core/singletons/forms';
import { CoreSharedModule } from '@/core/shared.module';
import { playDevice } from '@/device/profile';
import { useLoggedInSite } from '@/testing/demo-site';
import { endWhileShowing } from '@/testing/sudden-end';
import { CoreEditorOffline, CoreEditorOfflineProvider } from '../../services/editor-offline';
import { EDITOR_SITE_SCHEMA } from '../../services/editor-offline-db';
import { CoreEditorComponentsModule } from '../components.module';

/**
 * The title is a direct child of .core-fields because the editor looks for it just there, to keep
 * a draft of it too.
 */
@Component({
  template: `
    <form class="core-fields">
      @if (title) {
        <ion-input [formControl]="title" aria-label="Title"></ion-input>
      }
      <ion-item>
        <ion-label>Message</ion-label>
        <core-rich-text-editor
          [control]="control"
          elementId="message"
          [contextLevel]="contextLevel"
          [contextInstanceId]="7"
          [autoSave]="autoSave"
          [draftExtraParams]="{ reply: 3, id: 1 }"
          (contentChanged)="changes.push($event)"
        >
        </core-rich-text-editor>
      </ion-item>
      <core-attachments [files]="[]"></core-attachments>
    </form>
  `,
  imports: [CoreSharedModule, CoreEditorComponentsModule, ReactiveFormsModule],
})
class Page {
  control = new FormControl<string | null>(null);
  title?: FormControl<string | null>;
  /**
   * Without this, the editor stores no draft, so tests that leave it out have only the text of the
   * control.
   */
  contextLevel?: string;
  autoSave?: boolean;
  changes: (string | null | undefined)[] = [];
}

/**
 * The editor puts 'id_' before its elementId. The extra parameters stand in another order than in
 * the template, so finding the draft must not depend on their order.
 */
const KEY = ['module', 7, 'id_message', { id: 1, reply: 3 }] as const;
let fixture: ComponentFixture<Page>;

/**
 * The type promises an element, but the result is null as long as nothing matches; open() counts
 * on that while it waits.
 */
const find = <T extends HTMLElement>(selector: string): T =>
  (fixture.nativeElement as HTMLElement).querySelector<T>(selector)!;
const area = (): HTMLElement => find('[contenteditable]');
const text = (): string | null => fixture.componentInstance.control.value;
const button = (title: string): HTMLButtonElement => find(`button[title="${title}"]`);

async function open(page: Partial<Page> = {}): Promise<Page> {
  // The callback below needs a constant of its own: a test may open a second page, and then the
  // shared variable no longer points to this one.
  const opened = (fixture = TestBed.createComponent(Page));
  // Set before the first change detection, so that the editor starts with the given control and
  // its text.
  Object.assign(fixture.componentInstance, page);
  fixture.autoDetectChanges();
  // The editor waits until it is in the document before it loads its text, so without this line
  // open() would never end.
  document.body.append(fixture.nativeElement as HTMLElement);
  onTestFinished(() => opened.destroy());
  // Either mode will do: the formatted text or, if that is turned off, the field with the HTML.
  await vi.waitUntil(
    () => area()?.isContentEditable || (find('textarea') && !find<HTMLTextAreaElement>('textarea').readOnly),
  );
  return fixture.componentInstance;
}
const withText = (value: string): Partial<Page> => ({ control: new FormControl<string | null>(value) });

/** Presses keys at the end of the text. */
async function press(keys: string): Promise<void> {
  // the click also gives the focus to the browser's window
  await userEvent.click(area());
  // The click may have put the caret anywhere in the text, so it is moved to the end before
  // typing.
  document.getSelection()?.selectAllChildren(area());
  document.getSelection()?.collapseToEnd();
  await userEvent.keyboard(keys);
}

beforeEach(async () => {
  // Drafts need both: the editor stores none without a current site, and the schema gives that
  // site the place for them.
  await useLoggedInSite('student', { schemas: [EDITOR_SITE_SCHEMA] });
});

describe('writing', () => {
  it('what is dragged into the text loses what belongs to its old place', async () => {
    await open(withText('<p>before</p>'));
    // Leaves the caret at the end, so that the result can show that the place of the drop counts
    // and not the caret.
    await press('!');
    const dataTransfer = new DataTransfer();
    dataTransfer.setData(
      'text/html',
      '<style>p {}</style><a style="color: red" href="https://a.example/tokenpluginfile.php/key/5/b.pdf">B</a>',
    );
    // A point at the left edge of the paragraph, 3 pixels above its bottom, lies before the first
    // letter. So the link must come out in front of "before!".
    const { left: clientX, bottom } = area().querySelector('p')!.getBoundingClientRect();
    const init = { bubbles: true, cancelable: true, dataTransfer, clientX, clientY: bottom - 3 };
    area().querySelector('p')!.dispatchEvent(new DragEvent('drop', init));
    await expect.poll(text).toBe('<p><a href="https://a.example/pluginfile.php/5/b.pdf">B</a>before!</p>');
  });

  // The columns are the name, the text at the start, the keys and the text afterwards, which is
  // null when nothing is left. In "a heading", Alt+Shift+3 makes an h3, and the line after Enter
  // is a plain paragraph again. In "no shortcut", the additional Shift keeps Ctrl+B from being
  // found, so both letters stay plain.
  it.each<[string, string, string, string | null]>([
    [
      'a bold word',
      '',
      'one {Control>}b{/Control}two{Control>}b{/Control} three',
      '<p>one <strong>two</strong>&nbsp;three</p>',
    ],
    [
      'bold on bold',
      '<p>a</p>',
      '{Control>}a{/Control}{Control>}b{/Control}{Control>}i{/Control}',
      '<p><strong><em>a</em></strong></p>',
    ],
    ['paragraphs', '', 'a{Enter}b', '<p>a</p><p>b</p>'],
    ['a heading', '', '{Alt>}{Shift>}3{/Shift}{/Alt}a{Enter}b', '<h3>a</h3><p>b</p>'],
    ['no shortcut', '', 'a{Control>}{Shift>}b{/Shift}{/Control}b', '<p>ab</p>'],
    ['nothing at all', '<p>a</p>', '{Control>}a{/Control}{Delete}', null],
    ['what was deleted', '<p>a</p>', '{Control>}a{/Control}{Delete}{Control>}z{/Control}', '<p>a</p>'],
    [
      'two lines made one',
      '<h3 style="color: red">a</h3><p>b</p>',
      '{ArrowLeft}{Backspace}',
      '<h3 style="color: red">ab</h3>',
    ],
    [
      'inside an element of the app',
      '<ion-backdrop><p>a</p></ion-backdrop>',
      'b',
      '<ion-backdrop><p>ab</p></ion-backdrop>',
    ],
  ])('%s', async (_, before, keys, after) => {
    const { changes } = await open(withText(before));
    await press(keys);
    await expect.poll(text).toBe(after);
    expect(changes.at(-1)).toBe(after);
    expect(find<HTMLTextAreaElement>('textarea').value).toBe(after ?? ''); // forms read the text from this field
  });

  it('with the buttons, which show what the text is', async () => {
    await open();
    await press('one');
    await userEvent.click(button('Bulleted list'));
    // Typing goes on without another click, so the button must not have cost the text its caret.
    await userEvent.keyboard(' two');
    await expect.poll(text).toBe('<ul><li>one two</li></ul>');
    expect([button('Bulleted list'), button('Bold')].map((format) => format.ariaPressed)).toEqual(['true', 'false']);

    button('Bold').focus(); // as the Tab key does
    await userEvent.keyboard('{Enter}');
    // Only a caret is there and no bold text yet, so executeCommand itself adds the format to
    // those shown as pressed.
    expect(button('Bold').ariaPressed).toBe('true');
    area().focus();
    await userEvent.keyboard('!');
    await expect.poll(text).toBe('<ul><li>one two<strong>!</strong></li></ul>');

    // Without a selection there is no node whose formats could be shown, so the list button must
    // go off. The event for this comes later, hence the poll.
    document.getSelection()?.removeAllRanges();
    await expect.poll(() => button('Bulleted list').ariaPressed).toBe('false');
  });

  it('HTML, for who knows it', async () => {
    // Turns formatted editing off before the page opens, as the editor reads this setting only
    // once, at its start.
    await CoreConfig.set(CoreConstants.SETTINGS_RICH_TEXT_EDITOR, 0);
    await open(withText('<b>a</b>'));
    expect(find<HTMLTextAreaElement>('textarea').value).toBe('<b>a</b>');
    expect(button('Bold').disabled).toBe(true);
    await userEvent.fill(find('textarea'), '<i>b</i>');
    // In this mode the HTML is kept as it was typed. Only the switch to formatted text below
    // writes it anew, and <i> becomes <em>.
    expect(text()).toBe('<i>b</i>');
    await userEvent.click(button('Edit as HTML'));
    expect([area().textContent, text()]).toEqual(['b', '<em>b</em>']);
  });

  it('on iOS has the shortcuts of that system', async () => {
    // The device is set first; then Meta+B is the shortcut for bold, where other systems take
    // Ctrl+B.
    playDevice('ios');
    await open();
    await press('{Meta>}b{/Meta}a');
    await expect.poll(text).toBe('<p><strong>a</strong></p>');
  });
});

describe('a text of the site', () => {
  it.each([
    ['<p><img src="x.png"></p>'],
    ['<p>a <a href="javascript:alert(1)" onclick="alert(2)">b</a><iframe srcdoc="c"></iframe></p>'],
    ['<p>\u00a0</p>'.replace('\u00a0', '&nbsp;')],
    ['<p><span style="color: red">a</span></p>'],
    ['<p><img src="data:," data-original-src="https://evil.example/b.png"></p>'],
    ['<style media="print">p { color: red }</style><p>a</p><object data="a.pdf"></object>'],
  ])('comes out as it went in: %s', async (html) => {
    await open(withText(html));
    // Opening has already replaced the value of the control with what the editor writes, so this
    // is no comparison of a string with itself: whatever was changed for display must have been
    // put back.
    expect(text()).toBe(html);
  });

  it('runs nothing', async () => {
    const ran = vi.fn();
    // Inline handlers look up names on the window, so any that still worked would reach this mock.
    Object.assign(window, { ran });
    const html =
      '<img src="data:image/png;base64,x" onerror="ran()"><meta http-equiv="refresh" content="0;url=#away">' +
      '<svg onload="ran()" width="99" height="99"><a><animate attributeName="href" values="#;javascript:ran()" dur="1ms" fill="freeze"></animate>' +
      '<rect width="99" height="99"></rect></a></svg><iframe allow="camera"></iframe>' +
      '<form onpointerdown="ran()" action="/away"><input name="attributes"><input name="attributes"></form>';
    // The two inputs named "attributes" hide the form's own property of that name. Code that reads
    // form.attributes would get the inputs and miss the handler.
    await open(withText(html));
    await userEvent.click(find('rect'));
    await userEvent.click(find('form input'));
    // Gives the failing picture, the refresh after 0 seconds and the animation of 1 ms the time to
    // do something.
    await new Promise((resolve) => setTimeout(resolve, 100));
    expect([ran.mock.calls.length, location.hash, find<HTMLIFrameElement>('iframe').allow]).toEqual([0, '', '']);
    expect(text()).toBe(html);
  });

  it('brings no styles for the app, even if it has other elements when it is parsed again', async () => {
    // The same attributes are used twice. The link is an element at once, but the anchor is at
    // first mere text in the style. When the written HTML is parsed again, the inner form is
    // dropped, the style no longer swallows the rest, and the anchor becomes an element.
    const sheet = 'rel="stylesheet" href="/none.css"';
    await open(
      withText(
        `<link ${sheet}><form><math><mtext></form><form><mglyph><style></math><a ${sheet} data-editor-number="0">b</a>`,
      ),
    );
    // A stylesheet that loads from here would apply to the whole app and not just to the text.
    expect(find('link').hasAttribute('href')).toBe(false);
  });

  it('has no styles and drawings if the app has ended with them, and saves them nevertheless', async () => {
    const html = `<style>p { color: red }</style><p style="color: red">a<input name="b"></p><svg viewBox="0 0 9 9"><path d="M0 0h9"></path></svg>`;
    // Must come before the page opens, since the editor has to know of the sudden end when it
    // fills its area.
    endWhileShowing(() => toSafeElement(html));
    await open(withText(html));
    expect([find('path').hasAttribute('d'), find('p').style.color]).toEqual([false, '']);
    expect(find<HTMLStyleElement>('[contenteditable] style').sheet).toBeNull(); // to read it can be enough to end the app
    expect(text()).toBe(html);
  });

  it('shows the pictures that the device has, and gives the site its own addresses', async () => {
    vi.spyOn(TestBed.inject(CoreFilepoolProvider), 'getSrcByUrl').mockResolvedValue('/assets/img/user-avatar.png');
    // The capital letter in the host and the space in the path would change if the address went
    // through a URL parser, so the result shows that the original spelling is kept.
    const html = '<p><img src="https://S.example/pluginfile.php/a b.png">a</p>';
    await open(withText(html));
    // Typing waits until the local picture is shown, as only then does the editor have to swap its
    // address back.
    await vi.waitUntil(() => find('img').getAttribute('src') === '/assets/img/user-avatar.png');
    await press('b');
    await expect.poll(text).toBe(html.replace('a</p>', 'ab</p>'));
  });

  it('can be set again by the page', async () => {
    const { control } = await open(withText('<p>a</p>'));
    // Opening marks the control as dirty whenever there is a text, even if nobody has typed.
    expect(control.dirty).toBe(true);
    control.setValue('<p>b</p>');
    expect(area().textContent).toBe('b');
    control.setValue(null);
    // An empty text is still shown as a paragraph with a line break, but the control gets null and
    // not that HTML.
    expect([area().innerHTML, text()]).toEqual(['<p><br></p>', null]);
  });
});

describe('a draft', () => {
  // A missing draft is an error of getDraft; as undefined, it can be polled and compared.
  const getDraft = () => CoreEditorOffline.getDraft(...KEY).catch(() => undefined);
  // Works only after openDrafted(), which installs the fake timers that are moved here.
  const wait = (seconds: number) => vi.advanceTimersByTimeAsync(seconds * 1000);
  const message = (): string => {
    // after a timer of the test, Angular doesn't check the page by itself
    fixture.detectChanges();
    return find('.message').textContent.trim();
  };
  /** Waits until the user is told that his text is stored. That is only said for a moment. */
  const told = () =>
    vi.waitUntil(async () => {
      // Small steps are needed: one big jump could pass the whole time in which the message is
      // shown.
      await wait(1);
      return message() === 'Draft saved.';
    });
  const openDrafted = async (value: string | null = null): Promise<Page> => {
    // Only these timers are faked. Their clock also advances with real time, so that code which
    // waits for a short timer doesn't hang until the test moves it.
    vi.useFakeTimers({
      toFake: ['setTimeout', 'clearTimeout', 'setInterval', 'clearInterval'],
      shouldAdvanceTime: true,
    });
    onTestFinished(() => void vi.useRealTimers());
    return open({ control: new FormControl(value), contextLevel: 'module' });
  };
  const write = async (keys: string): Promise<void> => {
    await press(keys);
    await wait(30);
    // Compares with the control, so this ends only when the latest text is stored and not an
    // earlier one.
    await vi.waitUntil(async () => (await getDraft())?.drafttext === text());
  };

  it('is kept until the user comes back', async () => {
    await openDrafted();
    await press('Dear Mei');
    await told();
    await expect.poll(message).toBe('');
    fixture.destroy();

    const { control, changes } = await openDrafted();
    // the form around the editor has to get the draft, too
    expect(changes.at(-1)).toBe('<p>Dear Mei</p>');
    expect([area().textContent, text(), message()]).toEqual([
      'Dear Mei',
      '<p>Dear Mei</p>',
      'This is what you wrote before, but did not send.',
    ]);
    await press(',');
    // the page sets its original text again
    control.setValue('');
    // The empty value is the text with which this form began, so the draft wins and the control
    // gets 'Dear Mei,' back.
    expect([area().textContent, text()]).toEqual(['Dear Mei,', '<p>Dear Mei,</p>']);
  });

  it('reminds of the files, which do not come back, also when the app has ended while the camera was open', async () => {
    // A promise that never settles leaves the picking of a file unfinished, as when the app ends
    // meanwhile.
    vi.spyOn(TestBed.inject(CoreFileUploaderHelperProvider), 'selectFile').mockReturnValue(
      new Promise(() => undefined),
    );
    await openDrafted();
    await write('Dear Mei');
    (await vi.waitUntil(() => find('core-attachments ion-button'))).click();
    fixture.destroy();
    await openDrafted();
    expect(message()).toContain('If you had added files, add them again.');

    // the site has got both all the same
    fixture.destroy();
    // The site's text now equals the draft, so there is nothing left to restore. The next draft
    // must not inherit the note about files.
    await openDrafted('<p>Dear Mei</p>');
    await write('!');
    fixture.destroy();
    await openDrafted('<p>Dear Mei</p>');
    expect(message()).toBe('This is what you wrote before, but did not send.');
  });

  it.each<[string, () => unknown]>([
    ['as soon as the user taps something else, which may send the form', () => document.body.click()],
    ['a moment after the last key', () => wait(2)],
  ])('is kept %s, and told in its time', async (_, happens) => {
    await openDrafted();
    await press('Dear Mei');
    await happens();
    await vi.waitUntil(async () => (await getDraft())?.drafttext === '<p>Dear Mei</p>');
    // The text is stored by now, but the message about it has to come later.
    expect(message()).toBe('');
    await told();
  });

  it('has also what was typed right before the page went', async () => {
    await openDrafted();
    await write('Dear ');
    await press('Mei');
    // the databases don't answer any more
    vi.spyOn(TestBed.inject(CoreEditorOfflineProvider), 'saveDraft').mockReturnValue(new Promise(() => undefined));
    // Plays the moment when the app goes to the background, the last one in which the editor can
    // still put its text somewhere.
    vi.spyOn(document, 'visibilityState', 'get').mockReturnValue('hidden');
    document.dispatchEvent(new Event('visibilitychange'));

    // A new instance is needed, because on the injected one saveDraft is still the mock that never
    // answers.
    await new CoreEditorOfflineProvider().takeLastWords(); // at the next start
    // The empty localStorage shows that the text was moved to the database and not just copied.
    expect([(await getDraft())?.drafttext, localStorage.length]).toEqual(['<p>Dear Mei</p>', 0]);
  });

  it('has the title above the text, too', async () => {
    // A function, so that the second page starts with the site's title again and not with the
    // control that was changed.
    const title = () => new FormControl('Re: Bridges');
    await open({ contextLevel: 'module', title: title() });
    await userEvent.fill(await vi.waitUntil(() => find('input')), 'To Mei');
    document.body.click();
    const [level, id, element, params] = KEY;
    await vi.waitUntil(async () => (await CoreEditorOffline.getDraft(level, id, `${element}_title`, params)).drafttext);
    fixture.destroy();
    const page = await open({ contextLevel: 'module', title: title() });
    // The editor doesn't wait for the draft of the title, so that may arrive after the page is
    // ready.
    await expect.poll(() => page.title?.value).toBe('To Mei');
  });

  it('of another text than the site has now is worth nothing', async () => {
    await openDrafted('<p>a</p>');
    await write('b');
    fixture.destroy();
    await openDrafted('<p>a</p>');
    // The site still has the text from which the draft began, so the draft is restored. Below, 'c'
    // has replaced 'a', and the draft is ignored.
    expect(text()).toBe('<p>ab</p>');
    fixture.destroy();
    await openDrafted('<p>c</p>');
    expect(text()).toBe('<p>c</p>');
  });

  it('goes for good when its form is sent', async () => {
    const { control } = await openDrafted();
    const siteId = CoreSites.getCurrentSiteId();
    await write('Dear Mei');
    // Another form of the same site is sent here, which must not touch this draft.
    CoreForms.triggerFormSubmittedEvent(document.createElement('form'), true, siteId);
    await wait(1);
    expect(await getDraft()).toBeDefined();

    // Leaves a change that is not stored yet when the form is sent.
    await press(',');
    CoreForms.triggerFormSubmittedEvent(find('form'), true, siteId);
    control.setValue('');
    // Goes past the time that a save takes in these tests, so that a late one, which would bring
    // the draft back, would be noticed.
    await wait(31);
    await vi.waitUntil(async () => !(await getDraft()));
    expect(area().textContent).toBe('');
  });

  it('stays, with the last word, when the user has to log in again', async () => {
    await openDrafted();
    await write('a');
    await press('b');
    // On this page the form was closed for the login and not given up by the user, so its
    // cancelling must not cost the draft.
    vi.spyOn(TestBed.inject(Router), 'url', 'get').mockReturnValue('/login/reconnect?siteId=1');
    CoreForms.triggerFormCancelledEvent(find('form'), CoreSites.getCurrentSiteId());
    fixture.destroy();
    await vi.waitUntil(async () => (await getDraft())?.drafttext === '<p>ab</p>');
  });

  it('belongs to the editor that was opened last', async () => {
    await openDrafted();
    await write('a');
    // Hands the draft to another editor while this one is still open.
    await CoreEditorOffline.resumeDraft(...KEY, 'app_2');
    vi.spyOn(console, 'warn').mockReturnValue();
    await press('b');
    await wait(31);
    // The first editor keeps 'ab' on the page, but its new letter must not overwrite the stored
    // draft.
    expect([(await getDraft())?.drafttext, text()]).toEqual(['<p>a</p>', '<p>ab</p>']);
  });

  // Both rows make startDraft() return early: the first turns saving off, the second has no
  // contextLevel.
  test.each([{ autoSave: false, contextLevel: 'module' }, {}])('is not kept with %j', async (page) => {
    await open(page);
    expect(await getDraft()).toBeUndefined();
  });
});
