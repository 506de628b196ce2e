import {
  type AfterViewInit,
  Directive,
  ElementRef,
  EventEmitter,
  inject,
  Input,
  type OnChanges,
  type OnDestroy,
  type OnInit,
  Output,
  ViewChild,
} from '@angular/core';
import { CoreError } from '@/core/classes/errors/error';
import { CorePromisedValue } from '@/core/classes/promised-value';
import { CoreSettingsHelper } from '@/core/features/settings/services/settings-helper';
import type { BackButtonEvent } from '@/core/ionic';
import { CorePlatform } from '@/core/services/platform';
import { CoreUtils } from '@/core/services/utils';
import { CoreDirectivesRegistry } from '@/core/singletons/directives-registry';
import { CoreEvents } from '@/core/singletons/events';
import { CoreTabsHistory } from './tabs-base/history';
import { CoreRoleTabBase, type CoreRoleTabInfo } from './tabs-base/role-tab';
import { CoreTabsStrip } from './tabs-base/strip';

export { CoreRoleTabBase, type CoreRoleTabInfo } from './tabs-base/role-tab';

/** One tab of a bar. */
export interface CoreTabInfo {
  /** Unique among the tabs of the same bar. */
  id?: string;
  /** Key of a text, or the text itself. */
  title: string;
  icon?: string;
  class?: string;
  badge?: string | number;
  /** Key of a text that screen readers read in place of the badge. */
  badgeA11yText?: string;
  /** Whether the tab can be selected. */
  enabled?: boolean;
}

const DEFAULT_PER_VIEW = 3;
const BACK_BUTTON_PRIORITY = 40;

/** Time after which the bar first scrolls to the selected tab, when the page has stopped moving. In milliseconds. */
const FIRST_SLIDE_DELAY = 400;

/**
 * Base of the components with a bar of tabs. It knows which tab is selected, the order in which tabs were selected (for
 * going back), and scrolls the row of buttons.
 */
@Directive()
export abstract class CoreTabsBaseComponent<Tab extends CoreTabInfo>
  implements OnInit, OnChanges, AfterViewInit, OnDestroy
{
  /** Width of a button in pixels at a zoom of 100 %. */
  static readonly MIN_TAB_WIDTH = 107;

  /** Index of the tab to start with. Later, the index of the selected tab. */
  @Input() selectedIndex = 0;
  /** The tabs are shown as soon as this is truthy. */
  @Input() hideUntil: unknown = false;
  /** How the icon and the title of a button are arranged. */
  @Input() layout = 'icon-hide';
  /** Emits the tab that was selected. */
  @Output() readonly ionChange = new EventEmitter<Tab>();

  abstract tabs: Tab[];
  /** Id of the selected tab. */
  selected?: string;
  numTabsShown = 0;
  /** Whether the bar is hidden, as there is only one tab. */
  hideTabs = false;
  /** How many buttons there is room for. */
  maxSlides = DEFAULT_PER_VIEW;
  showPrevButton = false;
  showNextButton = false;
  direction: 'ltr' | 'rtl' = 'ltr';
  /** The name of the list of tabs for screen readers. */
  description = '';
  readonly tabAction = new CoreTabsRoleTab(this);

  protected readonly element = inject<ElementRef<HTMLElement>>(ElementRef).nativeElement;
  protected isCurrentView = true;
  protected isDestroyed = false;
  protected readonly history = new CoreTabsHistory();

  @ViewChild('strip') private stripElement?: ElementRef<HTMLElement>;
  private strip?: CoreTabsStrip;
  private viewReady = false;
  /** The tab whose page is being opened. */
  private coming?: Tab;
  private isInTransition = false;
  private shouldSlideToInitial = false;
  private hasSliddenToInitial = false;
  private readonly firstSelection = new CorePromisedValue<void>();
  private readonly languageObserver = CoreEvents.on(CoreEvents.LANGUAGE_CHANGED, () => {
    // the direction of the document changes after this event
    setTimeout(() => this.updateDirection());
  });

  constructor() {
    CoreDirectivesRegistry.register(this.element, this);
  }

  /** The tabs that have a button. */
  get tabsInBar(): Tab[] {
    return this.tabs;
  }

  ngOnInit(): void {
    this.updateDirection();
  }

  ngOnChanges(): void {
    if (this.viewReady) void this.initialize();
  }

  async ngAfterViewInit(): Promise<void> {
    this.viewReady = true;
    await this.initialize();
  }

  ngOnDestroy(): void {
    this.isDestroyed = true;
    document.removeEventListener('ionBackButton', this.onBackButton);
    this.languageObserver.off();
    this.strip?.destroy();
    this.strip = undefined;
  }

  /** To be called when the page of the bar has been entered. */
  ionViewDidEnter(): void {
    this.isCurrentView = true;
    void this.calculateSlides();
    document.addEventListener('ionBackButton', this.onBackButton);
  }

  /** To be called when the page of the bar has been left. */
  ionViewDidLeave(): void {
    document.removeEventListener('ionBackButton', this.onBackButton);
    this.isCurrentView = false;
  }

  /** Ends after the first attempt to select a tab. */
  async ready(): Promise<void> {
    return this.firstSelection;
  }

  getSelected(): Tab | undefined {
    return this.tabs.find((tab) => tab.id === this.selected);
  }

  getTabIndex(id: string | number | undefined): number {
    return this.tabs.findIndex((tab) => String(tab.id) === String(id));
  }

  selectTab(id: string | number | undefined, event?: Event): void {
    const index = this.getTabIndex(id);
    if (index >= 0) void this.selectByIndex(index, event);
  }

  async selectByIndex(index: number, event?: Event): Promise<void> {
    event?.preventDefault();
    event?.stopPropagation();

    if (index < 0 || index >= this.tabs.length) {
      if (this.selected !== undefined) return;
      index = 0;
    }
    const tab = this.tabs[index];
    if (!tab?.enabled) return;

    if (this.selected !== undefined) this.showButton(index);
    if (this.selected !== undefined && tab.id === this.selected) return;

    this.coming = tab;
    try {
      if (await this.loadTab(tab)) this.recordSelection(tab);
    } finally {
      if (this.coming === tab) this.coming = undefined;
    }
    this.firstSelection.resolve();
  }

  slideNext(): void {
    if (!this.showNextButton || this.isInTransition || !this.strip) return;
    this.isInTransition = true;
    this.strip.slideTo(Math.min(this.strip.activeIndex + this.maxSlides, this.numTabsShown - 1));
  }

  slidePrev(): void {
    if (!this.showPrevButton || this.isInTransition || !this.strip) return;
    this.isInTransition = true;
    // At the end of the row, the first visible button need not be the first one of a full view.
    const index = this.strip.isEnd ? this.numTabsShown - 2 * this.maxSlides : this.strip.activeIndex - this.maxSlides;
    this.strip.slideTo(Math.max(0, index));
  }

  /** Counts the tabs, and fits the buttons to the width of the screen. */
  async calculateSlides(): Promise<void> {
    if (!this.isCurrentView || !this.strip) return;
    this.numTabsShown = this.tabs.filter((tab) => tab.enabled).length;
    this.hideTabs = this.numTabsShown <= 1;
    if (this.hideTabs) return;

    await this.calculateMaxSlides();
    this.updateStrip();
  }

  /** The tab to start with. */
  protected calculateInitialTab(): Tab | undefined {
    const tab = this.tabs[this.selectedIndex || 0];
    return tab?.enabled ? tab : this.tabs.find(({ enabled }) => enabled);
  }

  /**
   * Shows the page or the content of a tab. Answers false when that isn't possible: then the selected tab stays the
   * same.
   */
  protected async loadTab(tab: Tab): Promise<boolean> {
    return !!tab.enabled;
  }

  protected recordSelection(tab: Tab): void {
    this.history.add(tab.id ?? '');
    this.selected = tab.id;
    this.selectedIndex = this.tabs.indexOf(tab);
    this.firstSelection.resolve();
    this.ionChange.emit(tab);
  }

  protected async initialize(): Promise<void> {
    if (!this.hideUntil || this.isDestroyed) return;
    try {
      await this.prepareStrip();
      this.initializeTabs();
    } catch {
      // There is no tab that could be shown yet. The next change of the inputs tries again.
    }
  }

  protected initializeTabs(): void {
    const tab = this.calculateInitialTab();
    if (!tab) throw new CoreError('No enabled tabs.');

    this.history.first = tab.id;
    // the user may have selected another one already, whose page is not there yet
    if (!this.coming || !this.tabs.includes(this.coming)) this.selectTab(tab.id);
    void this.calculateSlides();
  }

  private async prepareStrip(): Promise<void> {
    if (this.strip) return;
    // the buttons are only in the page after it was drawn with the new inputs
    if (!this.stripElement) await CoreUtils.nextTick();
    if (!this.stripElement || this.isDestroyed) throw new CoreError('The tabs have no buttons.');
    this.strip ??= new CoreTabsStrip(
      this.stripElement.nativeElement,
      () => this.slideChanged(),
      () => void this.calculateSlides(),
    );
  }

  private async calculateMaxSlides(): Promise<void> {
    this.maxSlides = DEFAULT_PER_VIEW;
    // a bar that was hidden only has a width now
    await CoreUtils.nextTick();

    const width = this.strip?.width;
    if (!width) return;
    const zoom = await CoreSettingsHelper.getZoom();
    this.maxSlides = Math.max(1, Math.floor(width / ((zoom / 100) * CoreTabsBaseComponent.MIN_TAB_WIDTH)));
  }

  private updateStrip(): void {
    const perView = Math.min(this.maxSlides, this.numTabsShown);
    this.strip?.showPerView(perView);
    this.slideChanged();

    if (this.selectedIndex && !this.hasSliddenToInitial) {
      this.hasSliddenToInitial = true;
      this.shouldSlideToInitial = this.selectedIndex >= perView;
    }
    setTimeout(() => {
      if (this.shouldSlideToInitial) {
        this.shouldSlideToInitial = false;
        this.strip?.slideTo(this.selectedIndex, false);
      }
      this.slideChanged();
    }, FIRST_SLIDE_DELAY);
  }

  private slideChanged(): void {
    const { strip } = this;
    this.isInTransition = false;
    this.showPrevButton = !!strip?.length && !strip.isBeginning;
    this.showNextButton = !!strip?.length && !strip.isEnd;
    // the user has scrolled the buttons already, so they must not move by themselves any more
    if (strip?.activeIndex) this.shouldSlideToInitial = false;
  }

  /** Scrolls to the button of a tab if it can't be seen. */
  private showButton(index: number): void {
    if (!this.strip) return;
    const first = this.strip.activeIndex;
    const last = first + Math.min(this.maxSlides, this.numTabsShown) - 1;
    if (index < first || index > last) this.strip.slideTo(index, false);
  }

  private updateDirection(): void {
    this.direction = CorePlatform.isRTL ? 'rtl' : 'ltr';
  }

  /**
   * The device's back button goes back through the tabs in the order in which they were selected, and then to the
   * previous page.
   */
  private readonly onBackButton = (event: Event): void => {
    (event as BackButtonEvent).detail.register(BACK_BUTTON_PRIORITY, (processNextHandler) => {
      const previous = this.history.goBack(this.selected);
      if (previous === undefined) processNextHandler();
      else this.selectTab(previous);
    });
  };
}

/** Lets people use a bar of tabs with the keyboard. */
export class CoreTabsRoleTab extends CoreRoleTabBase<Pick<CoreTabsBaseComponent<CoreTabInfo>, 'tabs' | 'selectTab'>> {
  override getSelectableTabs(): CoreRoleTabInfo[] {
    return this.componentInstance.tabs.filter(({ enabled }) => enabled).map(({ id = '' }) => ({ id, findIndex: id }));
  }

  override selectTab(id: string, event: Event): void {
    this.componentInstance.selectTab(id, event);
  }
}
