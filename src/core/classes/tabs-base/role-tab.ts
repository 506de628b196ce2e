import { CorePlatform } from '@/core/services/platform';

/** A tab that the keyboard can reach. */
export interface CoreRoleTabInfo {
  /** Id of the element that the tab's button controls. */
  id: string;
  /** The name by which key events refer to the tab. */
  findIndex: string;
}

/** Makes a list of tabs work with the keyboard: the arrows move the focus, Enter and Space select. */
export abstract class CoreRoleTabBase<Component = unknown> {
  constructor(protected readonly componentInstance: Component) {}

  /** Keeps the keys that `keyUp` handles from scrolling the page or clicking the button. */
  keyDown(_tabFindIndex: string | undefined, event: KeyboardEvent): void {
    if (!this.isSelectKey(event) && !this.getStep(event)) return;
    event.preventDefault();
    event.stopPropagation();
  }

  /** @param tabFindIndex The tab that has the focus. */
  keyUp(tabFindIndex: string | undefined, event: KeyboardEvent): void {
    const step = this.getStep(event);
    if (!step && !this.isSelectKey(event)) return;
    event.preventDefault();
    event.stopPropagation();
    if (!step) return this.selectTab(tabFindIndex ?? '', event);

    const tabs = this.getSelectableTabs();
    const index = tabs.findIndex((tab) => tab.findIndex === tabFindIndex);
    const next = tabs.at((index + step) % tabs.length);
    const list = (event.target as Element | null)?.closest('[role="tablist"]') ?? document;
    if (next) list.querySelector<HTMLElement>(`[aria-controls="${CSS.escape(next.id)}"]`)?.focus();
  }

  /** The tabs that can be selected, in the order in which they are shown. */
  abstract getSelectableTabs(): CoreRoleTabInfo[];

  abstract selectTab(tabFindIndex: string, event: Event): void;

  isHorizontal(): boolean {
    return true;
  }

  private isSelectKey({ key }: KeyboardEvent): boolean {
    return key === 'Enter' || key === ' ';
  }

  private getStep({ key }: KeyboardEvent): number {
    const [next, previous] = this.isHorizontal() ? ['ArrowRight', 'ArrowLeft'] : ['ArrowDown', 'ArrowUp'];
    const step = key === next ? 1 : key === previous ? -1 : 0;
    return this.isHorizontal() && CorePlatform.isRTL ? -step : step;
  }
}
