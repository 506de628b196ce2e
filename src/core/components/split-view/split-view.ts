import { type AfterViewInit, Component, ElementRef, inject, Input, type OnChanges, type OnDestroy, ViewChild } from '@angular/core';
import { ActivatedRoute, type ActivatedRouteSnapshot } from '@angular/router';
import { BehaviorSubject, type Observable, type Subscription } from 'rxjs';
import { IonRouterOutlet } from '@/core/ionic';
import { CoreNavigator } from '@/core/services/navigator';
import { CoreScreen } from '@/core/services/screen';
import { setRole } from '@/core/singletons/dom/names';

export enum CoreSplitViewMode {
  MENU_ONLY = 'menu-only',
  CONTENT_ONLY = 'content-only',
  MENU_AND_CONTENT = 'menu-and-content',
}

const NO_SCROLL_CLASS = 'disable-scroll-y';

/** A list with the page of the chosen item beside it, or in its place where the screen is small. */
@Component({ selector: 'core-split-view', templateUrl: './split-view.html', styleUrl: './split-view.scss', standalone: false })
export class CoreSplitViewComponent implements AfterViewInit, OnChanges, OnDestroy {
  /** What to show, whatever fits. */
  @Input() mode?: `${CoreSplitViewMode}`;
  /** Key of what stands beside the list while no item is open. */
  @Input() placeholderText = 'core.emptysplit';

  /** Whether a page is open beside the list. */
  outletActivated = false;
  /** Whether this view lies inside another split view. */
  isNested = false;
  readonly nativeElement = inject<ElementRef<HTMLElement>>(ElementRef).nativeElement;

  @ViewChild(IonRouterOutlet) private outlet!: IonRouterOutlet;
  @ViewChild('menu', { read: ElementRef }) private menu?: ElementRef<HTMLIonContentElement>;
  private readonly route = inject(ActivatedRoute, { optional: true });
  private readonly outletRouteSubject = new BehaviorSubject<ActivatedRouteSnapshot | null>(null);
  private readonly subscriptions: Subscription[] = [];
  private contentWithoutScroll?: Element;

  /** The route shown beside the list, or null. */
  get outletRoute(): ActivatedRouteSnapshot | null {
    return this.outletRouteSubject.value;
  }

  /** The same now and at every change. */
  get outletRouteObservable(): Observable<ActivatedRouteSnapshot | null> {
    return this.outletRouteSubject;
  }

  ngOnChanges(): void {
    this.updateClasses();
  }

  ngAfterViewInit(): void {
    const around = this.nativeElement.parentElement;
    this.isNested = !!around?.closest('core-split-view');

    const content = around?.closest('ion-content');
    if (content && content.getAttribute('scroll-y') !== 'false' && !content.classList.contains(NO_SCROLL_CLASS)) {
      content.classList.add(NO_SCROLL_CLASS); // each pane scrolls by itself
      this.contentWithoutScroll = content;
      void setRole(content, 'none'); // so each of them is a part of the page
    }

    this.subscriptions.push(
      // not when the page has arrived: one wants to see it come
      this.outlet.stackWillChange.subscribe(() => this.updateOutletRoute()),
      this.outlet.deactivateEvents.subscribe(() => this.updateOutletRoute()),
      CoreScreen.layoutObservable.subscribe(() => this.updateClasses()),
    );
    this.updateOutletRoute();
  }

  ngOnDestroy(): void {
    this.subscriptions.forEach((subscription) => subscription.unsubscribe());
    this.contentWithoutScroll?.classList.remove(NO_SCROLL_CLASS);
  }

  private updateOutletRoute(): void {
    this.outletActivated = this.outlet.isActivated;
    // the whole page is being left: it goes, and may come back, as it is
    if (!this.outletActivated && this.outletRoute && !this.isPageCurrent()) return;

    this.updateClasses();
    this.outletRouteSubject.next(this.outletActivated ? this.outlet.activatedRoute.snapshot : null);
  }

  private isPageCurrent(): boolean {
    const pageComponent = this.route?.component;
    return typeof pageComponent !== 'function' || !!CoreNavigator.getCurrentRoute({ pageComponent });
  }

  private updateClasses(): void {
    const classes: string[] = [this.getCurrentMode()];
    if (this.outletActivated) classes.push('outlet-activated');
    if (this.isNested) classes.push('nested');
    this.nativeElement.className = classes.join(' ');
    const isBesideMain = this.outletActivated && classes[0] === CoreSplitViewMode.MENU_AND_CONTENT;
    if (this.menu) void setRole(this.menu.nativeElement, isBesideMain ? 'navigation' : 'main');
  }

  private getCurrentMode(): `${CoreSplitViewMode}` {
    if (this.mode) return this.mode;
    if (this.isNested) return CoreSplitViewMode.MENU_ONLY;
    if (!CoreScreen.isMobile) return CoreSplitViewMode.MENU_AND_CONTENT;
    return this.outletActivated ? CoreSplitViewMode.CONTENT_ONLY : CoreSplitViewMode.MENU_ONLY;
  }
}
