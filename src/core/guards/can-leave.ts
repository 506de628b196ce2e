import { Injectable } from '@angular/core';
import type { CanDeactivate } from '@angular/router';
import { Router } from '@/core/singletons';

/** A page that can refuse to be left, for example while it holds changes that are not saved. */
export interface CanLeave {
  canLeave(): Promise<boolean>;
}

/** Asks the page that is about to be left. */
@Injectable({ providedIn: 'root' })
export class CanLeaveGuard implements CanDeactivate<Partial<CanLeave> | null> {
  async canDeactivate(page: Partial<CanLeave> | null): Promise<boolean> {
    if (!page?.canLeave) return true;
    // Back, while something is being done here: the dialog that says so holds a device's button by itself, but not that of a browser
    if (document.querySelector('ion-loading:not(.overlay-hidden)') && Router.currentNavigation()?.trigger === 'popstate') return false;
    try {
      return await page.canLeave();
    } catch {
      return false; // a question that was dismissed rejects: the user stays
    }
  }
}
