import { Injectable } from '@angular/core';
import type { CanDeactivate } from '@angular/router';

/** A page that can refuse to be left, for example because of changes that are not saved. */
export interface CanLeave {
  canLeave(): Promise<boolean>;
}

/** Calls `canLeave` of the page that is being left. */
@Injectable({ providedIn: 'root' })
export class CanLeaveGuard implements CanDeactivate<Partial<CanLeave> | null> {
  async canDeactivate(page: Partial<CanLeave> | null): Promise<boolean> {
    if (!page?.canLeave) return true;
    try {
      return await page.canLeave();
    } catch {
      // the user has closed the question, which rejects, and wants to stay
      return false;
    }
  }
}
