import {
  type AfterViewInit,
  Component,
  ElementRef,
  HostListener,
  inject,
  Input,
  type OnChanges,
  type OnDestroy,
  ViewChild,
} from '@angular/core';
import { ActivatedRoute, type ActivatedRouteSnapshot, NavigationEnd, type Params, Router } from '@angular/router';
import { BehaviorSubject, filter, type Observable, type Subscription } from 'rxjs';
import { findHeader } from '@/core/components/nav-bar-buttons/header';
import { type BackButtonEvent, IonRouterOutlet } from '@/core/ionic';
import { CoreNavigator } from '@/core/services/navigator';
import { CoreScreen } from '@/core/services/screen';
import { setRole } from '@/core/singletons/dom/names';

export enum CoreSplitViewMode {
  MENU_ONLY = 'menu-only',
  CONTENT_ONLY = 'content-only',
  MENU_AND_CONTENT = 'menu-and-content',
}

const NO_SCROLL_CLASS = 'disable-scroll-y';

/**
 * Priority for the device's back button: lower than that of open dialogs, and higher than that of the tabs and pages
 * around the view.
 */
const BACK_BUTTON_PRIORITY = 50;

/** A list, with the page of the selected item beside it. On a small screen, the page takes the place of the list. */
@Component({
  selector: 'core-split-view',
  templateUrl: './split-view.html',
  styleUrl: './split-view.scss',
  standalone: false,
})
export class CoreSplitViewComponent implements AfterViewInit, OnChanges, OnDestroy {
  /** Which of the two is shown. By default, that depends on the screen. */
  @Input() mode?: `${CoreSplitViewMode}`;
  /** Key of the text that is shown beside the list while no item is open. */
  @Input() placeholderText = 'core.emptysplit';

  /** Whether a page is open beside the list. */
  outletActivated = false;
  /** Whether this view lies inside another split view. */
  isNested = false;
  readonly nativeElement = inject<ElementRef<HTMLElement>>(ElementRef).nativeElement;

  @ViewChild(IonRouterOutlet) private outlet!: IonRouterOutlet;
  @ViewChild('menu', { read: ElementRef }) private menu?: ElementRef<HTMLIonContentElement>;
  private readonly route = inject(ActivatedRoute, { optional: true });
  private readonly router = inject(Router);
  private readonly outletRouteSubject = new BehaviorSubject<ActivatedRouteSnapshot | null>(null);
  private readonly subscriptions: Subscription[] = [];
  private contentWithoutScroll?: Element;
  /** The parameters with which the list was opened. While an item is open, the address only has those of the item. */
  private listParams: Params = {};

  /** The path of the page with the list. */
  get pagePath(): string | undefined {
    return this.route ? CoreNavigator.getRouteFullPath(this.route.snapshot) : undefined;
  }

  /** The route of the open item, or null. */
  get outletRoute(): ActivatedRouteSnapshot | null {
    return this.outletRouteSubject.value;
  }

  /** Emits the route of the open item, and a new value after each change. */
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
      content.classList.add(NO_SCROLL_CLASS); // the list and the item scroll separately
      this.contentWithoutScroll = content;
      // The list and the item get roles of their own, so the element around them must not be the main part of the page.
      void setRole(content, 'none');
    }

    this.subscriptions.push(
      // This event comes before the page slides in. So the place for the page is visible during the animation.
      this.outlet.stackWillChange.subscribe(() => this.updateOutletRoute()),
      this.outlet.deactivateEvents.subscribe(() => this.updateOutletRoute()),
      CoreScreen.layoutObservable.subscribe(() => this.updateClasses()),
      // Only after the navigation it is known whether the user has left the item, or the whole page with it.
      this.router.events.pipe(filter((event) => event instanceof NavigationEnd)).subscribe(() => {
        if (this.outletActivated !== !!this.outletRoute) this.updateOutletRoute();
        if (!this.outletRoute) this.closeLeftPages();
      }),
    );
    if (this.route)
      this.subscriptions.push(CoreNavigator.watchParams(this.route).subscribe((params) => (this.listParams = params)));
    // listens in the capture phase, which comes before the listener of the arrow itself
    document.addEventListener('click', this.onClick, true);
    this.updateOutletRoute();
  }

  ngOnDestroy(): void {
    this.subscriptions.forEach((subscription) => subscription.unsubscribe());
    document.removeEventListener('click', this.onClick, true);
    this.contentWithoutScroll?.classList.remove(NO_SCROLL_CLASS);
  }

  @HostListener('document:ionBackButton', ['$event'])
  onBackButton(event: Event): void {
    if (!this.isListCovered()) return;
    (event as BackButtonEvent).detail.register(BACK_BUTTON_PRIORITY, () => void this.showList());
  }

  /**
   * While an item covers the list, the back button in the header first leads to the list, as the device's button does.
   */
  private readonly onClick = (event: Event): void => {
    const arrow = (event.target as Element).closest('ion-back-button');
    if (!arrow || !this.isListCovered() || !findHeader(this.nativeElement)?.contains(arrow)) return;
    event.preventDefault();
    event.stopPropagation();
    void this.showList();
  };

  /**
   * Whether an item covers the list. That happens when it was opened beside the list, and the device was then turned.
   */
  private isListCovered(): boolean {
    const isCovered = !this.mode && this.getCurrentMode() === CoreSplitViewMode.CONTENT_ONLY;
    return isCovered && this.nativeElement.checkVisibility();
  }

  private async showList(): Promise<void> {
    const { listParams: params, pagePath } = this;
    if (!pagePath) return;
    const values = Object.keys(params).map((name) => [name, CoreNavigator.getRouteParam<unknown>(name, { params })]);
    await CoreNavigator.navigate(pagePath, { params: Object.fromEntries(values) });
  }

  /**
   * Closes the page of the item that the user has left for the list. Ionic 9.0.5 only closes a page when another one
   * comes. Until then, the page would go on with what it does, and the header would have its buttons.
   */
  private closeLeftPages(): void {
    const stack = this.outlet['stackCtrl'];
    stack.destroy();
    stack['containerEl'] = this.outlet.nativeEl; // for the pages that come next
  }

  private updateOutletRoute(): void {
    this.outletActivated = this.outlet.isActivated;
    // The whole page is being left. It stays as it is, as the user may come back to it.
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
