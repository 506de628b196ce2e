import {
  DestroyRef, Directive, ElementRef, EventEmitter, inject, Input, type OnChanges, type OnDestroy, Output, type SimpleChanges, ViewContainerRef,
} from '@angular/core';
import { firstValueFrom } from 'rxjs';
import { CORE_REFRESH_CONTEXT } from '@/core/classes/refresh-context';
import type { CoreSite } from '@/core/classes/site/site';
import { CoreCollapsibleItemDirective } from '@/core/directives/collapsible-item';
import { isNotOff, isOn } from '@/core/directives/flags';
import { CoreFilter } from '@/core/features/filter/services/filter';
import { CoreFilterDelegate } from '@/core/features/filter/services/filter-delegate';
import { CoreFilterHelper } from '@/core/features/filter/services/filter-helper';
import type { CoreFilterFormatTextOptions, CoreFilterRecord } from '@/core/features/filter/types';
import { CoreDomUtils } from '@/core/services/dom-utils';
import { CoreSites } from '@/core/services/sites';
import { CoreTextUtils } from '@/core/services/text-utils';
import { CoreUtils } from '@/core/services/utils';
import { CoreDirectivesRegistry } from '@/core/singletons/directives-registry';
import { confine } from './format-text/confine';
import { CoreFormatTextContent } from './format-text/content';
import { createDirective } from './format-text/create-directive';
import { addFullImageButtons } from './format-text/full-image-buttons';
import { sharedTick } from './format-text/shared-tick';

/** A text that is ready to be put on the screen. */
interface FormattedText {
  content: CoreFormatTextContent;
  filters: CoreFilterRecord[];
  options: CoreFilterFormatTextOptions;
  siteId?: string;
  /** Whether it was made for a text that is not on the screen. */
  disabled: boolean;
}

/** Elements that may have to be replaced by others before they show anything. */
const EMBEDDED = 'object, embed, iframe[src*=".pdf" i]';

/** Inputs that decide what is shown. */
const RENDER_INPUTS = ['text', 'filter', 'contextLevel', 'contextInstanceId'];

/** Shows a text that comes from a site: with the site's filters, with its files also when offline, and with links that open in the app. */
@Directive({ selector: 'core-format-text', standalone: false, host: { dir: 'auto', '(click)': 'elementClicked($event)' } })
export class CoreFormatTextDirective implements OnChanges, OnDestroy {
  @Input() text?: string | null;
  /** Site whose files, filters and log-in are used. Default: the current one. */
  @Input() siteId?: string;
  @Input() component?: string;
  @Input() componentId?: string | number;
  /** Whether images adapt to the width. */
  @Input({ transform: isNotOff }) adaptImg = true;
  /** Whether to remove all tags. */
  @Input({ transform: isOn }) clean = false;
  /** Whether to put a cleaned text on one line. */
  @Input({ transform: isOn }) singleLine = false;
  @Input() highlight?: string;
  /** Whether to apply the site's filters. Default: when there is a context. */
  @Input() filter?: unknown;
  @Input() contextLevel?: string;
  @Input() contextInstanceId?: number;
  @Input() courseId?: number;
  /** Whether the site sent the text without filtering it. */
  @Input({ transform: isOn }) wsNotFiltered = false;
  /** Whether links open in the app when it knows their pages. */
  @Input({ transform: isNotOff }) captureLinks = true;
  /** Whether other links open in the in-app browser. Default: as the link says. */
  @Input() openLinksInApp?: unknown;
  /** Whether an empty text takes no room. */
  @Input({ transform: isOn }) hideIfEmpty = false;
  /** Whether the text is not on the screen for now, so that nothing in it should play. */
  @Input({ transform: isOn }) disabled = false;
  /** Templates of sites may have these two. They have no effect any more. */
  @Input() fullOnClick?: unknown;
  @Input() fullTitle?: string;
  /** Height in pixels from which the rest of the text is hidden behind a button. */
  @Input() maxHeight?: number | string;

  @Output() readonly afterRender = new EventEmitter<void>();
  @Output() readonly onClick = new EventEmitter<void>();

  private readonly element = inject<ElementRef<HTMLElement>>(ElementRef).nativeElement;
  private readonly viewContainer = inject(ViewContainerRef);
  private readonly destroyRef = inject(DestroyRef);
  private readonly refreshContext = inject(CORE_REFRESH_CONTEXT, { optional: true }) ?? undefined;
  private collapsible = inject(CoreCollapsibleItemDirective, { optional: true, self: true });
  private content?: CoreFormatTextContent;
  private lastRender = 0;

  constructor() {
    CoreDirectivesRegistry.register(this.element, this);
    this.element.classList.add('core-loading');
    this.element.innerHTML = '&nbsp;';
  }

  ngOnChanges(changes: SimpleChanges): void {
    if (RENDER_INPUTS.some((name) => name in changes)) void this.render();
    else if (changes['disabled']) this.content?.setDisabled(this.disabled);
  }

  ngOnDestroy(): void {
    this.lastRender++;
    this.content?.destroy();
    this.afterRender.complete(); // nobody should go on waiting
  }

  /** Waits until there is something to see. */
  async ready(): Promise<void> {
    if (this.element.classList.contains('core-loading')) await firstValueFrom(this.afterRender, { defaultValue: undefined });
  }

  protected elementClicked(event: Event): void {
    if (event.defaultPrevented) return;
    if (this.onClick.observed) this.onClick.emit();
    else if (this.text) this.collapsible?.elementClicked(event);
  }

  private async render(): Promise<void> {
    const render = ++this.lastRender;
    if (!this.text) {
      this.replaceContent();
      this.element.innerHTML = this.hideIfEmpty ? '' : '&nbsp;';
      return this.finish(render);
    }

    if (!this.element.getAttribute('singleLine')) this.element.setAttribute('singleLine', String(this.singleLine));
    const formatted = await this.format(this.text.trim());
    if (render !== this.lastRender) return formatted.content.destroy(); // a newer text has come meanwhile

    const { content, filters, options, siteId } = formatted;
    this.element.classList.add('core-disable-media-adapt');
    this.replaceContent(content);
    if (formatted.disabled !== this.disabled) content.setDisabled(this.disabled);
    this.element.replaceChildren(...content.container.childNodes);
    await sharedTick();
    if (render !== this.lastRender) return;

    if (Number(this.maxHeight) && !this.collapsible) this.addCollapsible();
    const { component, componentId } = this;
    void addFullImageButtons(this.element, () => content.waitToBeInDOM(this.element), { component, componentId });
    if (options.filter) {
      void CoreUtils.ignoreErrors( // a site that was removed meanwhile needs no finishing touches
        CoreFilterDelegate.handleHtml(this.element, filters, this.viewContainer, options, [], component, componentId, siteId),
      );
    }
    this.element.classList.remove('core-disable-media-adapt');
    await this.finish(render);
  }

  private async finish(render: number): Promise<void> {
    this.element.classList.remove('core-loading');
    await sharedTick();
    if (render === this.lastRender) this.afterRender.emit();
  }

  /** Lets go of all that belongs to the former text. */
  private replaceContent(content?: CoreFormatTextContent): void {
    this.content?.destroy();
    this.viewContainer.clear(); // players that filters have added
    this.content = content;
  }

  private async format(text: string): Promise<FormattedText> {
    const ownSiteId = this.siteId || CoreSites.getCurrentSiteId();
    const site = await CoreUtils.ignoreErrors(CoreSites.getSite(ownSiteId));
    const siteId = site?.id;
    this.completeContext(site);

    const { contextLevel, contextInstanceId, filter, clean, singleLine, highlight, courseId, wsNotFiltered } = this;
    const options: CoreFilterFormatTextOptions = { clean, singleLine, highlight, courseId, wsNotFiltered };
    const hasContext = !!contextLevel && CoreUtils.notNullOrUndefined(contextInstanceId);
    const hasFilters = CoreUtils.notNullOrUndefined(filter) ? isOn(filter) : hasContext;
    const formatted = hasFilters && (site ?? CoreSites.getCurrentSite()) // before the first log-in there is nobody to ask for filters
      ? await CoreFilterHelper.getFiltersAndFormatText(text, contextLevel ?? '', contextInstanceId ?? -1, options, siteId)
      : { text: await CoreFilter.formatText(text, options, [], siteId), filters: [] };

    const container = CoreDomUtils.toSafeElement(clean && !highlight ? CoreTextUtils.escapeHTML(formatted.text) : formatted.text);
    if (container.querySelector(EMBEDDED)) (await import('./format-text/embedded')).replaceEmbedded(container);
    confine(container);
    const { component, componentId, adaptImg, captureLinks, openLinksInApp, disabled, refreshContext } = this;
    const content = new CoreFormatTextContent(container, {
      site, siteId: ownSiteId, component, componentId, adaptImg, captureLinks, openLinksInApp, disabled, refreshContext,
    });
    await content.ready();
    return { content, filters: formatted.filters, options, siteId, disabled };
  }

  /** The texts of a course can do without its id, and those of the site home with 0. */
  private completeContext(site?: CoreSite): void {
    if (this.contextLevel !== 'course') return;
    if (site && (this.contextInstanceId ?? 1) <= 0) this.contextInstanceId = site.getSiteHomeId();
    this.contextInstanceId ??= this.courseId;
  }

  private addCollapsible(): void {
    const collapsible = this.collapsible = createDirective(CoreCollapsibleItemDirective, this.element);
    collapsible.height = this.maxHeight;
    void collapsible.ngOnInit();
    this.destroyRef.onDestroy(() => collapsible.ngOnDestroy());
  }
}
