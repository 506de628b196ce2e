import { DestroyRef, Directive, inject, type OnInit, ViewChild } from '@angular/core';
import { ActivatedRoute } from '@angular/router';
import { CoreDomUtils } from '@/core/services/dom-utils';
import { CoreNavigator } from '@/core/services/navigator';
import { CoreCourse } from '../services/course';
import type { CoreCourseModuleData } from '../types';
import type { CoreCourseModuleMainResourceComponent } from './main-resource-component';

/**
 * The template for the page of an activity.
 *
 * @param selector Name of the element of the main component.
 * @param inputs Further inputs of that element, as written in a template.
 * @param header How the header collapses, as written in a template.
 */
export function activityPageTemplate(selector: string, inputs = '', header = 'collapsible'): string {
  return `
    ${headerTemplate(header)}
    <ion-content class="limited-width">
      <ion-refresher slot="fixed" [disabled]="!canRefresh" (ionRefresh)="activityComponent?.doRefresh($event.target)">
        <ion-refresher-content [pullingText]="'core.pulltorefresh' | translate"></ion-refresher-content>
      </ion-refresher>
      ${activityTemplate(selector, inputs)}
    </ion-content>
  `;
}

/** The template for an activity that shows an item beside the list of all items. The list has its own refresher. */
export function splitActivityPageTemplate(selector: string): string {
  return `
    ${headerTemplate('collapsible')}
    <ion-content>${activityTemplate(selector, '')}</ion-content>
  `;
}

function headerTemplate(header: string): string {
  return `
    <ion-header ${header}>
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
  `;
}

function activityTemplate(selector: string, inputs: string): string {
  return `
    @if (module) {
      <${selector} #activity ${inputs} [module]="module" [courseId]="courseId" (dataRetrieved)="updateData($event)"></${selector}>
    } @else {
      <core-loading></core-loading>
    }
  `;
}

/**
 * Base of the pages of activities. Most of them don't need anything else:
 *
 * ```ts
 * @Component({
 *   selector: 'page-addon-mod-quiz-index', template: activityPageTemplate('addon-mod-quiz-index'), standalone: false,
 * })
 * export class AddonModQuizIndexPage extends CoreCourseModuleMainActivityPage<AddonModQuizIndexComponent> {}
 * ```
 *
 * In a template of its own, a page has to name the main component `#activity`.
 */
@Directive()
export class CoreCourseModuleMainActivityPage<
  ActivityType extends CoreCourseModuleMainResourceComponent = CoreCourseModuleMainResourceComponent,
> implements OnInit {
  @ViewChild('activity') activityComponent?: ActivityType;

  module?: CoreCourseModuleData;
  courseId = 0;
  title = '';

  protected readonly route = inject(ActivatedRoute);
  private readonly destroyRef = inject(DestroyRef);

  get isLoading(): boolean {
    return !this.activityComponent || this.activityComponent.showLoading;
  }

  /** Whether the user can pull the page down to refresh it. */
  get canRefresh(): boolean {
    return !this.isLoading;
  }

  ngOnInit(): void {
    const module = CoreNavigator.getRouteParam<CoreCourseModuleData>('module', { route: this.route });
    if (module) this.showModule(module);
    else void this.findModule();
  }

  /** Takes the title from the data that the site has sent about the activity. */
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

  private showModule(module: CoreCourseModuleData): void {
    this.courseId = CoreNavigator.getRouteNumberParam('courseId', { route: this.route }) ?? module.course;
    this.title = module.name;
    this.module = module;
  }

  /** After a reload, the page only has its address. This reads the activity from the site. */
  private async findModule(): Promise<void> {
    const { route } = this;
    try {
      const courseId = CoreNavigator.getRequiredRouteNumberParam('courseId', { route });
      this.showModule(
        await CoreCourse.getModule(CoreNavigator.getRequiredRouteNumberParam('cmId', { route }), courseId),
      );
    } catch (error) {
      if (this.destroyRef.destroyed) return;
      void CoreDomUtils.showErrorModal(error);
      void CoreNavigator.backFrom(this.route, this.destroyRef);
    }
  }
}
