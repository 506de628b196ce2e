import type { ActivatedRouteSnapshot } from '@angular/router';
import { CoreSwipeNavigationItemsManager } from '@/core/classes/items-management/swipe-navigation-items-manager';
import type { CoreRoutedItemsManagerSource } from '@/core/classes/items-management/routed-items-manager-source';
import type { AddonCompetencyDataForCourseCompetenciesPageCompetency, AddonCompetencyDataForPlanPageCompetency } from '../types';
import type { AddonCompetencyCompetenciesSource } from './competencies-source';

type Item = AddonCompetencyDataForPlanPageCompetency | AddonCompetencyDataForCourseCompetenciesPageCompetency;

/** Leads from one competency to the next, of a plan or a course. */
export class AddonCompetencyCompetenciesSwipeManager extends CoreSwipeNavigationItemsManager<Item, CoreRoutedItemsManagerSource<Item>> {
  constructor(source: AddonCompetencyCompetenciesSource) {
    super(source as unknown as CoreRoutedItemsManagerSource<Item>); // it only gives items, and gets back its own
  }

  /** The path of the page may begin with that of the plan. */
  protected override getSelectedItemPathFromRoute({ params }: ActivatedRouteSnapshot): string | null {
    return (params['competencyId'] as string | undefined) ?? null;
  }
}
