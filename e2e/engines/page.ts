import { expect } from '@playwright/test';
import { ELEMENT, type WebDriver } from './webdriver';

type Reference = { [ELEMENT]: string };

/** How long to wait for something to appear, in milliseconds. Long enough for a busy machine. */
const PATIENCE = 40_000;

/** Elements that can be tapped or filled in. */
const CONTROLS = 'button, a, input, textarea, [role=button], ion-button, ion-item, ion-tab-button, .item-heading';

/** A page in a browser. Finds elements by the names that users see, and waits until they are there. */
export class EnginePage {
  /** Handles of the tabs that have been open so far. The first one is that of the app. */
  private tabs: string[] = [];

  constructor(private readonly driver: WebDriver) {}

  async open(url: string): Promise<void> {
    if (!this.tabs.length) this.tabs = (await this.driver.send('GetWindowHandles', {})) as string[];
    await this.driver.send('Navigate', { url });
  }

  /** Taps the element with this name. */
  async tap(name: string, selector = CONTROLS): Promise<void> {
    await expect(async () => {
      await this.driver.send('ElementClick', { id: (await this.find(name, selector))[ELEMENT] });
    }, name).toPass({ timeout: PATIENCE });
  }

  /**
   * Taps an element that should disappear then. Tries again if it doesn't, as the page may have moved during the tap.
   */
  async tapAway(name: string): Promise<void> {
    await expect(async () => {
      await this.tap(name);
      await expect(async () => expect(await this.findAll(name, CONTROLS)).toEqual([])).toPass({ timeout: 5000 });
    }).toPass({ timeout: PATIENCE });
  }

  /** Fills in the field with this label. */
  async write(label: string, text: string): Promise<void> {
    await this.tap(label, 'input, textarea');
    await this.driver.send('ElementSendKeys', { id: (await this.find(label, 'input, textarea'))[ELEMENT], text });
  }

  /** Waits for a symbol with this name, such as a tick. */
  async see(name: string): Promise<void> {
    await expect(() => this.find(name, '[role=status]')).toPass({ timeout: PATIENCE });
  }

  /** Waits until the page shows this text. */
  async read(text: string): Promise<void> {
    await expect(async () => expect(await this.run(() => document.body.innerText)).toContain(text)).toPass({
      timeout: PATIENCE,
    });
  }

  /** Runs an action in a tab that has just been opened, and then returns to the app's tab. */
  async inNewTab(action: () => Promise<void>): Promise<void> {
    const [first] = this.tabs;
    await expect(async () => {
      const tabs = (await this.driver.send('GetWindowHandles', {})) as string[];
      const tab = tabs.find((handle) => !this.tabs.includes(handle));
      if (!tab) throw new Error('There is no new tab');
      await this.driver.send('SwitchToWindow', { handle: tab });
      this.tabs.push(tab);
    }).toPass({ timeout: PATIENCE });
    await action();
    await this.driver.send('SwitchToWindow', { handle: first });
  }

  /** Runs an action in a frame. Each frame in the list is inside of the one before it. */
  async within(frames: string[], action: () => Promise<void>): Promise<void> {
    await expect(async () => {
      await this.driver.send('SwitchToFrame', { id: null });
      if (await this.run(isMoving)) throw new Error('A tap into a frame misses what is still sliding in');
      for (const frame of frames) await this.driver.send('SwitchToFrame', { id: await this.find('', frame) });
    }).toPass({ timeout: PATIENCE });
    await action();
    await this.driver.send('SwitchToFrame', { id: null });
  }

  /** Runs a function in the page. Fails if the page is left meanwhile. Callers then have to try again. */
  async run<Result, Values extends unknown[]>(
    script: (...values: Values) => Result | Promise<Result>,
    ...values: Values
  ): Promise<Result> {
    const answer = (await this.driver.send('ExecuteAsyncScript', {
      script: `const done = [...arguments].pop();
        (async () => ({ value: await (${script})(...arguments) }))().catch((error) => ({ error: String(error) })).then(done);`,
      args: values,
    })) as { value: Result; error?: string } | null;
    if (!answer || answer.error) throw new Error(answer?.error ?? 'The page has gone.');
    return answer.value;
  }

  /** Finds a visible element. If there are several, the last one is used, as newer pages are on top of older ones. */
  private async find(name: string, selector: string): Promise<Reference> {
    const found = (await this.findAll(name, selector)).at(-1);
    if (!found) throw new Error(`There is no "${name}" (${selector})`);
    return found;
  }

  private async findAll(name: string, selector: string): Promise<Reference[]> {
    return (await this.run(
      (wanted, among) => {
        // some components of the app pass their label on to a button inside of them
        const labelOf = (element: Element): string | null | undefined =>
          element.ariaLabel || element.shadowRoot?.querySelector('[aria-label]')?.ariaLabel;
        const nameOf = (element: Element): string =>
          (labelOf(element) || (element as HTMLInputElement).labels?.[0]?.textContent || element.textContent || '')
            .replace(/\s+/g, ' ')
            .trim();
        return [...document.querySelectorAll(among)].filter(
          (element) => (!wanted || nameOf(element) === wanted) && element.checkVisibility({ visibilityProperty: true }),
        );
      },
      name,
      selector,
    )) as unknown as Reference[];
  }
}

/**
 * Whether the page is moving. Animations without an end are ignored, such as the one that shows that something is
 * loading.
 */
const isMoving = (): boolean =>
  document
    .getAnimations()
    .some(({ playState, effect }) => playState === 'running' && effect?.getComputedTiming().iterations !== Infinity);
