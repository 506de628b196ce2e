import type { ActivatedRouteSnapshot } from '@angular/router';
import { CoreSwipeNavigationItemsManager } from '@/core/classes/items-management/swipe-navigation-items-manager';
import type { CoreUserParticipant } from '../types';
import type { CoreUserParticipantsSource } from './participants-source';

/** Lets one go from participant to participant, in the order of their list. */
export class CoreUserSwipeItemsManager extends CoreSwipeNavigationItemsManager<CoreUserParticipant, CoreUserParticipantsSource> {
  protected override getSelectedItemPathFromRoute({ params }: ActivatedRouteSnapshot): string | null {
    return (params['userId'] as string | undefined) ?? null;
  }
}
