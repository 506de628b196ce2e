import { expect } from '@playwright/test';
import { ELEMENT, type WebDriver } from './webdriver';

type Reference = { [ELEMENT]: string };

/** How long something may take to come, in milliseconds: a busy machine is no fault. */
const PATIENCE = 40_000;

/** What may be tapped or written into. */
const CONTROLS = 'button, a, input, textarea, [role=button], ion-button, ion-item, ion-tab-button, .item-heading';

/** The page of a browser as a person sees it: things with names, which come when they come. */
export class EnginePage {
  /** Those that are known; the app's comes first. */
  private tabs: string[] = [];

  constructor(private readonly driver: WebDriver) {}

  async open(url: string): Promise<void> {
    if (!this.tabs.length) this.tabs = await this.driver.send('GetWindowHandles', {}) as string[];
    await this.driver.send('Navigate', { url });
  }

  /** Taps what has this name. */
  async tap(name: string, selector = CONTROLS): Promise<void> {
    await expect(async () => {
      await this.driver.send('ElementClick', { id: (await this.find(name, selector))[ELEMENT] });
    }, name).toPass({ timeout: PATIENCE });
  }

  /** Taps what disappears with that. Does so again if its page has moved away from under the finger. */
  async tapAway(name: string): Promise<void> {
    await expect(async () => {
      await this.tap(name);
      await expect(async () => expect(await this.findAll(name, CONTROLS)).toEqual([])).toPass({ timeout: 5000 });
    }).toPass({ timeout: PATIENCE });
  }

  /** Writes into the field with this label. */
  async write(label: string, text: string): Promise<void> {
    await this.tap(label, 'input, textarea');
    await this.driver.send('ElementSendKeys', { id: (await this.find(label, 'input, textarea'))[ELEMENT], text });
  }

  /** Waits for a sign with this name, such as a tick. */
  async see(name: string): Promise<void> {
    await expect(() => this.find(name, '[role=status]')).toPass({ timeout: PATIENCE });
  }

  /** Waits until there is this to read. */
  async read(text: string): Promise<void> {
    await expect(async () => expect(await this.run(() => document.body.innerText)).toContain(text))
      .toPass({ timeout: PATIENCE });
  }

  /** Does something in the tab that a tap has opened, and comes back. */
  async inNewTab(action: () => Promise<void>): Promise<void> {
    const [first] = this.tabs;
    await expect(async () => {
      const tabs = await this.driver.send('GetWindowHandles', {}) as string[];
      const tab = tabs.find((handle) => !this.tabs.includes(handle));
      if (!tab) throw new Error('There is no new tab');
      await this.driver.send('SwitchToWindow', { handle: tab });
      this.tabs.push(tab);
    }).toPass({ timeout: PATIENCE });
    await action();
    await this.driver.send('SwitchToWindow', { handle: first });
  }

  /** Does something in the page that lies in these frames, each in the one before. */
  async within(frames: string[], action: () => Promise<void>): Promise<void> {
    await expect(async () => {
      await this.driver.send('SwitchToFrame', { id: null });
      if (await this.run(isMoving)) throw new Error('A tap into a frame misses what is still sliding in');
      for (const frame of frames) await this.driver.send('SwitchToFrame', { id: await this.find('', frame) });
    }).toPass({ timeout: PATIENCE });
    await action();
    await this.driver.send('SwitchToFrame', { id: null });
  }

  /** Runs a function in the page. Fails when the page goes meanwhile, so try again. */
  async run<Result, Values extends unknown[]>(
    script: (...values: Values) => Result | Promise<Result>, ...values: Values
  ): Promise<Result> {
    const answer = await this.driver.send('ExecuteAsyncScript', {
      script: `const done = [...arguments].pop();
        (async () => ({ value: await (${script})(...arguments) }))().catch((error) => ({ error: String(error) })).then(done);`,
      args: values,
    }) as { value: Result; error?: string } | null;
    if (!answer || answer.error) throw new Error(answer?.error ?? 'The page has gone.');
    return answer.value;
  }

  /** The last of those that can be seen: pages lie over each other. */
  private async find(name: string, selector: string): Promise<Reference> {
    const found = (await this.findAll(name, selector)).at(-1);
    if (!found) throw new Error(`There is no "${name}" (${selector})`);
    return found;
  }

  private async findAll(name: string, selector: string): Promise<Reference[]> {
    return await this.run((wanted, among) => {
      // shared elements hand their label on to the real button within them
      const labelOf = (element: Element): string | null | undefined => (
        element.ariaLabel || element.shadowRoot?.querySelector('[aria-label]')?.ariaLabel
      );
      const nameOf = (element: Element): string => (
        labelOf(element) || (element as HTMLInputElement).labels?.[0]?.textContent || element.textContent || ''
      ).replace(/\s+/g, ' ').trim();
      return [...document.querySelectorAll(among)].filter((element) => (
        (!wanted || nameOf(element) === wanted) && element.checkVisibility({ visibilityProperty: true })
      ));
    }, name, selector) as unknown as Reference[];
  }
}

/** Whether pages are on their way. What turns without an end is no reason to wait. */
const isMoving = (): boolean => document.getAnimations().some(({ playState, effect }) => (
  playState === 'running' && effect?.getComputedTiming().iterations !== Infinity
));
