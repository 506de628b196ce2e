import { Directive, inject, type OnInit, ViewChild } from '@angular/core';
import { ActivatedRoute } from '@angular/router';
import { CoreDomUtils } from '@/core/services/dom-utils';
import { CoreNavigator } from '@/core/services/navigator';
import type { CoreCourseModuleData } from '../types';
import type { CoreCourseModuleMainResourceComponent } from './main-resource-component';

/**
 * Template of the page of an activity.
 *
 * @param selector The element of its main component.
 */
export function activityPageTemplate(selector: string): string {
  return `
    <ion-header collapsible>
      <ion-toolbar>
        <ion-buttons slot="start">
          <ion-back-button [text]="'core.back' | translate"></ion-back-button>
        </ion-buttons>
        <ion-title>
          <h1>
            <core-format-text contextLevel="module" [text]="title" [contextInstanceId]="module?.id" [courseId]="courseId"></core-format-text>
          </h1>
        </ion-title>
      </ion-toolbar>
    </ion-header>
    <ion-content class="limited-width">
      <ion-refresher slot="fixed" [disabled]="!canRefresh" (ionRefresh)="activityComponent?.doRefresh($event.target)">
        <ion-refresher-content [pullingText]="'core.pulltorefresh' | translate"></ion-refresher-content>
      </ion-refresher>
      @if (module) {
        <${selector} #activity [module]="module" [courseId]="courseId" (dataRetrieved)="updateData($event)"></${selector}>
      }
    </ion-content>
  `;
}

/**
 * Base of the pages of activities. Most need nothing else:
 *
 * ```ts
 * @Component({ selector: 'page-addon-mod-quiz-index', template: activityPageTemplate('addon-mod-quiz-index'), standalone: false })
 * export class AddonModQuizIndexPage extends CoreCourseModuleMainActivityPage<AddonModQuizIndexComponent> {}
 * ```
 *
 * Those with a template of their own give the main component the name `#activity`.
 */
@Directive()
export class CoreCourseModuleMainActivityPage<ActivityType extends CoreCourseModuleMainResourceComponent = CoreCourseModuleMainResourceComponent>
implements OnInit {
  @ViewChild('activity') activityComponent?: ActivityType;

  module?: CoreCourseModuleData;
  courseId = 0;
  title = '';

  protected readonly route = inject(ActivatedRoute);

  get isLoading(): boolean {
    return !this.activityComponent || this.activityComponent.showLoading;
  }

  /** Whether the page can be pulled down to have everything read again. */
  get canRefresh(): boolean {
    return !this.isLoading;
  }

  ngOnInit(): void {
    const { route } = this;
    try {
      const module = CoreNavigator.getRequiredRouteParam<CoreCourseModuleData>('module', { route });
      this.courseId = CoreNavigator.getRequiredRouteNumberParam('courseId', { route });
      this.title = module.name;
      this.module = module;
    } catch (error) {
      void CoreDomUtils.showErrorModal(error);
      void CoreNavigator.back();
    }
  }

  /** Takes over what the site says of the activity. */
  updateData({ name }: { name?: string }): void {
    this.title = name || this.title;
  }

  ionViewWillEnter(): void {
    this.activityComponent?.ionViewWillEnter?.();
  }

  ionViewDidEnter(): void {
    this.activityComponent?.ionViewDidEnter();
  }

  ionViewWillLeave(): void {
    this.activityComponent?.ionViewWillLeave?.();
  }

  ionViewDidLeave(): void {
    this.activityComponent?.ionViewDidLeave();
  }
}
