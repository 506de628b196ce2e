import {
  DestroyRef,
  Directive,
  ElementRef,
  EventEmitter,
  inject,
  Input,
  type OnChanges,
  type OnDestroy,
  Output,
  type SimpleChanges,
  ViewContainerRef,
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

/** A text that is ready to be shown. */
interface FormattedText {
  content: CoreFormatTextContent;
  filters: CoreFilterRecord[];
  options: CoreFilterFormatTextOptions;
  siteId?: string;
  /** Whether the text was prepared while it could not be seen. */
  disabled: boolean;
}

/** Elements that may have to be replaced, as they show nothing in the app. */
const EMBEDDED = 'object, embed, iframe[src*=".pdf" i]';

/** When one of these inputs changes, the text has to be prepared again. */
const RENDER_INPUTS = ['text', 'filter', 'contextLevel', 'contextInstanceId'];

/**
 * Shows a text of a site. It applies the site's filters, shows files also without a connection, and opens links in the
 * app.
 */
@Directive({
  selector: 'core-format-text',
  standalone: false,
  host: { dir: 'auto', '(click)': 'elementClicked($event)' },
})
export class CoreFormatTextDirective implements OnChanges, OnDestroy {
  @Input() text?: string | null;
  /** Id of the site whose files, filters and login are used; the current one by default. */
  @Input() siteId?: string;
  @Input() component?: string;
  @Input() componentId?: string | number;
  /** Whether images are made small enough for the width of the text. */
  @Input({ transform: isNotOff }) adaptImg = true;
  /** Whether all tags are removed. */
  @Input({ transform: isOn }) clean = false;
  /** Whether a text without tags is put on a single line. */
  @Input({ transform: isOn }) singleLine = false;
  @Input() highlight?: string;
  /** Whether the site's filters are applied. By default, they are when there is a context. */
  @Input() filter?: unknown;
  @Input() contextLevel?: string;
  @Input() contextInstanceId?: number;
  @Input() courseId?: number;
  /** Whether the site has sent the text without applying its filters. */
  @Input({ transform: isOn }) wsNotFiltered = false;
  /** Whether links open in the app if it knows their pages. */
  @Input({ transform: isNotOff }) captureLinks = true;
  /** Whether other links open in the in-app browser. By default, the link itself decides. */
  @Input() openLinksInApp?: unknown;
  /** Whether an empty text takes no space. */
  @Input({ transform: isOn }) hideIfEmpty = false;
  /** Whether the text can't be seen at the moment, so that nothing in it may play. */
  @Input({ transform: isOn }) disabled = false;
  /** These two have no effect, but templates of site plugins may set them. */
  @Input() fullOnClick?: unknown;
  @Input() fullTitle?: string;
  /** Height in pixels. The part of the text below it is hidden, and a button shows it. */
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
    // ends the promises of `ready`, which would wait for ever otherwise
    this.afterRender.complete();
  }

  /** Waits until the text is shown. */
  async ready(): Promise<void> {
    if (this.element.classList.contains('core-loading'))
      await firstValueFrom(this.afterRender, { defaultValue: undefined });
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
    if (render !== this.lastRender) return formatted.content.destroy(); // a newer text is being shown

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
      // this fails if the site was removed meanwhile, and the text is still shown
      void CoreUtils.ignoreErrors(
        CoreFilterDelegate.handleHtml(
          this.element,
          filters,
          this.viewContainer,
          options,
          [],
          component,
          componentId,
          siteId,
        ),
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

  /** Removes everything that belongs to the text before. */
  private replaceContent(content?: CoreFormatTextContent): void {
    this.content?.destroy();
    // removes the players that filters have added
    this.viewContainer.clear();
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
    // before the first login, there is no site that could have filters
    const formatted =
      hasFilters && (site ?? CoreSites.getCurrentSite())
        ? await CoreFilterHelper.getFiltersAndFormatText(
            text,
            contextLevel ?? '',
            contextInstanceId ?? -1,
            options,
            siteId,
          )
        : { text: await CoreFilter.formatText(text, options, [], siteId), filters: [] };

    const container = CoreDomUtils.toSafeElement(
      clean && !highlight ? CoreTextUtils.escapeHTML(formatted.text) : formatted.text,
    );
    if (container.querySelector(EMBEDDED)) (await import('./format-text/embedded')).replaceEmbedded(container);
    confine(container);
    const { component, componentId, adaptImg, captureLinks, openLinksInApp, disabled, refreshContext } = this;
    const content = new CoreFormatTextContent(container, {
      site,
      siteId: ownSiteId,
      component,
      componentId,
      adaptImg,
      captureLinks,
      openLinksInApp,
      disabled,
      refreshContext,
    });
    await content.ready();
    return { content, filters: formatted.filters, options, siteId, disabled };
  }

  /** Fills in the id of the context for courses: it may be missing, or be 0 for the site home. */
  private completeContext(site?: CoreSite): void {
    if (this.contextLevel !== 'course') return;
    if (site && (this.contextInstanceId ?? 1) <= 0) this.contextInstanceId = site.getSiteHomeId();
    this.contextInstanceId ??= this.courseId;
  }

  private addCollapsible(): void {
    const collapsible = (this.collapsible = createDirective(CoreCollapsibleItemDirective, this.element));
    collapsible.height = this.maxHeight;
    void collapsible.ngOnInit();
    this.destroyRef.onDestroy(() => collapsible.ngOnDestroy());
  }
}
