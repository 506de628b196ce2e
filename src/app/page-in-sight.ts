import type { ComponentRef } from '@angular/core';
import type { IonRouterOutlet } from '@/core/ionic';

interface PageView {
  stackId?: string;
}

interface PageStack {
  activeView?: PageView;
  runningTask?: Promise<unknown>;
  skipTransition: boolean;
  createView(page: ComponentRef<unknown>, route: unknown): PageView;
  endBackTransition(isDone: boolean): unknown;
  getStack(id?: string): PageView[];
  pop(steps: number): Promise<boolean>;
  transition(entering: PageView, leaving: PageView, direction: string, hasArrow: boolean): Promise<unknown>;
  wait<T>(change: () => Promise<T>): Promise<T>;
}

/**
 * Corrects three faults of all outlets in Ionic 9.0.5, after which people no longer saw the page on which they were. After
 * an update of Ionic, each part can go whose test (app.component.spec.ts, glossary.e2e.ts) passes without it.
 */
export function keepPageInSight(outlet: IonRouterOutlet): void {
  const stacks = Object.getPrototypeOf(outlet['stackCtrl']) as PageStack;

  // Pages change one after the other. All changes began together that were asked for during another one. After two steps
  // back while a page was opening, the screen was empty, as the first step hid the page to which the second had led.
  stacks.wait = async function (change) {
    while (this.runningTask) await this.runningTask;
    const running = (this.runningTask = change());
    try {
      return await running;
    } finally {
      this.runningTask = undefined;
    }
  };

  // Pages also change after one whose end has failed, for example in a script of the site. All later ones waited for that
  // forever, and stayed out of sight.
  const { createView } = stacks;
  stacks.createView = function (page, route) {
    const destroy = page.destroy.bind(page);
    page.destroy = () => {
      try {
        destroy();
      } catch (error) {
        reportError(error);
      }
    };
    return createView.call(this, page, route);
  };

  // A page comes back when somebody has swiped it away, and then chooses to stay.
  const { endBackTransition } = stacks;
  stacks.endBackTransition = async function (isDone) {
    const page = this.activeView;
    if (isDone && page) {
      this.skipTransition = true;
      await this.pop(1);
      if (this.activeView !== page) return;
      this.skipTransition = false;
      await this.wait(() => this.transition(page, this.getStack(page.stackId).at(-2)!, 'forward', true));
    }
    endBackTransition.call(this, false);
  };
}
