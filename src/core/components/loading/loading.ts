import {
  afterNextRender,
  type AfterViewInit,
  Component,
  ElementRef,
  inject,
  Injector,
  Input,
  type OnChanges,
  type OnDestroy,
  type OnInit,
} from '@angular/core';
import { CorePromisedValue } from '@/core/classes/promised-value';
import { isNotOff } from '@/core/directives/flags';
import { CorePlatform } from '@/core/services/platform';
import { CoreUtils } from '@/core/services/utils';
import { Translate } from '@/core/singletons';
import { CoreDirectivesRegistry } from '@/core/singletons/directives-registry';
import { CoreDom } from '@/core/singletons/dom';
import { contentOf, focusText, getFocused, returnFocus } from '@/core/singletons/dom/focus';
import { CoreEvents } from '@/core/singletons/events';

const REFRESH_INTERVAL = 20;
const CONTENT = '.core-loading-content';

/** Shows a spinner until its content is ready. */
@Component({ selector: 'core-loading', templateUrl: './loading.html', styleUrl: './loading.scss', standalone: false })
export class CoreLoadingComponent implements OnInit, OnChanges, AfterViewInit, OnDestroy {
  /** The content is shown as soon as this is truthy. */
  @Input() hideUntil: unknown = false;
  /** The text below the spinner. */
  @Input() message?: string;
  /** Whether the spinner takes the whole available height, and not only one line. */
  @Input({ transform: isNotOff }) fullscreen = true;

  readonly uniqueId = `core-loading-content-${CoreUtils.getUniqueId('CoreLoadingComponent')}`;
  loaded = false;

  private readonly element = inject<ElementRef<HTMLElement>>(ElementRef).nativeElement;
  private readonly injector = inject(Injector);
  private readonly firstLoad = new CorePromisedValue<void>();
  private viewReady = false;
  private scrollElement?: HTMLElement;
  private lastScrollPosition?: number;
  private layoutObserver?: MutationObserver;
  /** What had the focus when the content went. */
  private focused?: HTMLElement;

  constructor() {
    CoreDirectivesRegistry.register(this.element, this);
    this.element.id = this.uniqueId;
  }

  ngOnInit(): void {
    this.message ||= Translate.instant('core.loading');
    this.element.classList.toggle('core-loading-inline', !this.fullscreen);
  }

  ngOnChanges(): void {
    if (this.viewReady) this.changeState(!!this.hideUntil);
  }

  ngAfterViewInit(): void {
    this.viewReady = true;
    this.changeState(!!this.hideUntil);
  }

  ngOnDestroy(): void {
    this.layoutObserver?.disconnect();
    // the component is gone, so nobody should wait for its content
    this.firstLoad.resolve();
  }

  /** Ends when the content was shown for the first time. */
  async ready(): Promise<void> {
    return this.firstLoad;
  }

  private changeState(loaded: boolean): void {
    this.element.classList.toggle('core-loading-loaded', loaded);
    this.element.setAttribute('aria-busy', String(!loaded));
    if (this.loaded === loaded) return;

    this.loaded = loaded;
    if (loaded) {
      this.firstLoad.resolve();
      void this.restoreScroll();
      // the content is only in the page after this
      if (this.focused) afterNextRender(() => this.restoreFocus(), { injector: this.injector });
      if (CorePlatform.isIOS()) this.watchLayout();
    } else {
      this.lastScrollPosition = this.scrollElement?.scrollTop; // read now, as the content is removed in a moment
      this.focused = this.element.contains(document.activeElement) ? getFocused() : undefined;
      this.layoutObserver?.disconnect();
    }
    CoreEvents.trigger(CoreEvents.CORE_LOADING_CHANGED, { loaded, uniqueId: this.uniqueId });
  }

  /** After the content was loaded again, scrolls back to where the user was. */
  private async restoreScroll(): Promise<void> {
    this.scrollElement = await CoreDom.closest<HTMLIonContentElement>(this.element, 'ion-content')?.getScrollElement();
    if (this.lastScrollPosition === undefined) return;

    // the content is only in the page after this
    await CoreUtils.nextTick();
    this.scrollElement?.scrollTo({ top: this.lastScrollPosition, behavior: 'instant' });
  }

  /** Gives the focus back to what had it or, when that is gone, to the new content, which screen readers then read. */
  private restoreFocus(): void {
    const { focused } = this;
    this.focused = undefined;
    if (!this.loaded || !focused || (!focused.matches(CONTENT) && returnFocus(focused)) || getFocused()) return;
    const content = contentOf(this.element);
    if (content) focusText(content);
  }

  /**
   * On iOS, the web view sometimes doesn't lay out elements that were added later. Changing `display` for a moment
   * makes it do that.
   */
  private watchLayout(): void {
    const refresh = CoreUtils.throttle(async () => {
      await CoreUtils.nextTick();
      if (!this.loaded) return;
      this.element.style.display = 'inline';
      await CoreUtils.nextTick();
      this.element.style.removeProperty('display');
    }, REFRESH_INTERVAL);

    this.layoutObserver ??= new MutationObserver((changes) => {
      if (changes.some((change) => change.addedNodes.length)) refresh();
    });
    this.layoutObserver.observe(this.element, { childList: true });
  }
}
