/*
 * Renders small templates and checks what the directives do to real elements: events, sizes, focus
 * and attributes. Mock functions in the host component count the outputs and clicks that arrive,
 * and the helpers below imitate the events of a finger or a mouse. Several directives work
 * asynchronously, so those tests poll with `vi.waitFor` or wait until the fixture is stable before
 * they compare. The sizes need an environment that really lays out the page.
 */
import { expect, test, vi } from 'vitest';
import { showTemplate } from '@/testing/templates';

/**
 * Host for templates with bindings. What the two mocks count depends on the template: `outside`
 * listens on a surrounding element in one test, and on the button itself in another.
 */
class Page {
  text = '';
  disabled = false;
  clicked = vi.fn();
  outside = vi.fn();
}

function find(fixture: { nativeElement: unknown }, selector: string): HTMLElement {
  return (fixture.nativeElement as HTMLElement).querySelector<HTMLElement>(selector)!;
}

/**
 * `dispatchEvent` answers false once a listener has prevented the default action, which works only
 * because the event is cancelable.
 */
const tap = (element: HTMLElement): void => {
  // a browser sends no mouse events when the default action of `touchend` was prevented
  if (element.dispatchEvent(new Event('touchend', { bubbles: true, cancelable: true }))) click(element);
};
const click = (element: HTMLElement): void => {
  // `element.click()` sends nothing but `click`, so the `mouseup` that comes before it has to be
  // sent separately.
  element.dispatchEvent(new MouseEvent('mouseup', { bubbles: true }));
  element.click();
};

// The number is how many mouse clicks reach the surrounding element: 0 for the bare attribute, but
// 1 if only `mousedown` is named, as `click` is then let through.
test.each([
  ['core-suppress-events', 0],
  [`[core-suppress-events]="''"`, 1],
  ['core-suppress-events="mousedown"', 1],
])('<button %s> keeps its events from the elements around', (attribute, clicksOutside) => {
  const fixture = showTemplate(
    `<div (click)="outside()"><button ${attribute} (onClick)="clicked()"></button></div>`,
    Page,
  );
  tap(find(fixture, 'button'));
  expect([
    fixture.componentInstance.clicked.mock.calls.length,
    fixture.componentInstance.outside.mock.calls.length,
  ]).toEqual([1, 0]);
  // The mocks are not reset, so the totals include the tap: 1 + 1 gives 2 for the button, while
  // the tap has added 0 outside.
  click(find(fixture, 'button'));
  expect([
    fixture.componentInstance.clicked.mock.calls.length,
    fixture.componentInstance.outside.mock.calls.length,
  ]).toEqual([2, clicksOutside]);
});

test('a text area grows and shrinks with its text', async () => {
  const fixture = showTemplate(
    '<textarea rows="1" [value]="text" [core-auto-rows]="text" (onResize)="clicked()"></textarea>',
    Page,
  );
  const area = find(fixture, 'textarea');
  const write = (text: string): void => {
    fixture.componentInstance.text = text;
    // Setting a field from outside does not tell Angular about it, so the bindings have to be
    // marked for checking.
    fixture.changeDetectorRef.markForCheck();
  };
  write('a');
  // The height to compare with is taken after the first resize, when the directive has already
  // fitted the single line.
  await vi.waitFor(() => expect(fixture.componentInstance.clicked).toHaveBeenCalled());
  const { offsetHeight } = area;
  write('a\nb\nc');
  await vi.waitFor(() => expect(area.offsetHeight).toBeGreaterThan(offsetHeight));
  write('');
  await vi.waitFor(() => expect(area.offsetHeight).toBe(offsetHeight));
});

test('the keyboard passes over a disabled button', async () => {
  const fixture = showTemplate(
    '<p (ariaButtonClick)="clicked()" [disabled]="disabled"></p><p tabindex="2" (ariaButtonClick)="clicked()"></p>',
    Page,
  );
  const indexes = (): number[] =>
    Array.from((fixture.nativeElement as HTMLElement).querySelectorAll('p'), (element) => element.tabIndex);
  // A paragraph without `tabindex` would answer -1, so the 0 comes from the directive. An index
  // that the template sets, here 2, is kept.
  expect(indexes()).toEqual([0, 2]);
  fixture.componentInstance.disabled = true;
  fixture.changeDetectorRef.markForCheck();
  await fixture.whenStable();
  expect(indexes()).toEqual([-1, 2]);
});

// The entity in the second name must appear letter by letter, not as a less-than sign. The third
// would run its script if it became an element.
test.each(['R&D', '1 &lt; 2', '<img src="x" onerror="document.body.dataset.attacked = 1">'])(
  'the option "%s" is no HTML',
  async (name) => {
    const fixture = showTemplate(
      '<ion-select value="a" aria-label="b"><ion-select-option value="a">{{ name }}</ion-select-option></ion-select>',
      class {
        /**
         * The initializer reads the parameter of the test, not the field itself.
         */
        name = name;
      },
    );
    await vi.waitFor(() =>
      expect(find(fixture, 'ion-select').shadowRoot?.querySelector('.select-text')?.textContent).toBe(name),
    );
    await new Promise((resolve) => setTimeout(resolve, 50)); // a picture takes a moment until its loading fails
    expect(document.body.dataset['attacked']).toBeUndefined();
  },
);

test('a long press is no click', async () => {
  const fixture = showTemplate('<button (longPress)="clicked()" (click)="outside()"></button>', Page);
  const { clicked, outside } = fixture.componentInstance;
  const button = find(fixture, 'button');
  const send = (type: string): boolean => button.dispatchEvent(new PointerEvent(type, { bubbles: true, button: 0 }));

  vi.useFakeTimers();
  // The limit for a long press lies between these two times. The short press counts as a click and
  // the long one only as `longPress`, hence one call each.
  for (const time of [50, 550]) {
    send('pointerdown');
    vi.advanceTimersByTime(time);
    send('pointerup');
    // Sent after both presses, as a browser also sends a click when a long press ends.
    button.click();
  }
  expect([clicked.mock.calls.length, outside.mock.calls.length]).toEqual([1, 1]);
});

test('a long text is cut, and opens', async () => {
  const fixture = showTemplate(`
    <div [collapsible-item]="50"><div style="height: 200px"></div></div>
    <div [collapsible-item]="50"><div style="height: 60px"></div></div>
    <div [collapsible-item]="null"><div style="height: 200px"></div></div>
  `);
  const [long, short, plain] = Array.from((fixture.nativeElement as HTMLElement).children);
  await vi.waitFor(() => expect(long.classList).toContain('collapsible-collapsed'));
  // The button takes 28 pixels, so a text is cut only above 50 + 28 = 78: 200 is cut, 60 is shown
  // whole. With null, the element does not even get the class.
  expect([short.className, plain.className]).toEqual(['collapsible-item', '']);

  const toggle = long.querySelector('button')!;
  expect([toggle.getAttribute('aria-label'), toggle.getAttribute('aria-expanded')]).toEqual(['Expand', 'false']);
  toggle.click();
  expect([long.classList.contains('collapsible-collapsed'), toggle.getAttribute('aria-expanded')]).toEqual([
    false,
    'true',
  ]);
});

test('a cut text opens for who comes by keyboard to a link below the cut', async () => {
  const fixture = showTemplate(
    '<div [collapsible-item]="50"><a href="#a">Seen</a><div style="height: 2000px"></div><a href="#b">Cut off</a></div>',
  );
  const text = (fixture.nativeElement as HTMLElement).firstElementChild!;
  const [seen, cutOff] = text.querySelectorAll('a');
  await vi.waitFor(() => expect(text.classList).toContain('collapsible-collapsed'));
  // The button covers the lowest 28 of the 50 pixels, so a link that ends within the upper 22
  // counts as visible and leaves the text cut.
  seen.focus();
  expect(text.classList).toContain('collapsible-collapsed');
  cutOff.focus();
  // A `scrollTop` of 0 shows that the text has opened, instead of being scrolled inside its cut
  // box.
  expect([text.classList.contains('collapsible-collapsed'), text.scrollTop]).toEqual([false, 0]);
  expect(cutOff.getBoundingClientRect().bottom).toBeLessThanOrEqual(innerHeight);
});

// The prefix selects the folder, but the ending `-o` leads to the regular style even after `fas-`.
// A name without a prefix gets no `src` at all.
test.each([
  ['fas-star', 'assets/fonts/font-awesome/solid/star.svg'],
  ['far-star', 'assets/fonts/font-awesome/regular/star.svg'],
  ['fa-star', 'assets/fonts/font-awesome/solid/star.svg'],
  ['fas-star-o', 'assets/fonts/font-awesome/regular/star.svg'],
  ['fam-cloud-done', 'assets/img/icons/cloud-done.svg'],
  ['star', null],
])('the file of the icon %s', async (name, src) => {
  const fixture = showTemplate(`<ion-icon name="${name}"></ion-icon>`);
  await fixture.whenStable();
  expect(find(fixture, 'ion-icon').getAttribute('src')).toBe(src);
});
