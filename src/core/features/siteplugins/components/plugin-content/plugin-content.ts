import {
  Component,
  type DoCheck,
  EventEmitter,
  inject,
  Input,
  KeyValueDiffers,
  type OnInit,
  Output,
  ViewChild,
} from '@angular/core';
import { Subject } from 'rxjs';
import type { CoreSiteWSPreSets } from '@/core/classes/site/types';
import { CoreCompileHtmlComponent } from '@/core/features/compile/components/compile-html/compile-html';
import { CoreDomUtils } from '@/core/services/dom-utils';
import { CoreNavigator } from '@/core/services/navigator';
import { CoreSites, CoreSitesReadingStrategy } from '@/core/services/sites';
import { Zone } from '@/core/singletons';
import { CoreEvents } from '@/core/singletons/events';
import { getContentPath, toPageArgs } from '../../classes/plugin-page';
import { UPDATE_COURSE_CONTENT } from '../../constants';
import { CoreSitePlugins } from '../../services/siteplugins';
import type { CoreSitePluginsArgs, CoreSitePluginsContent, CoreSitePluginsFlag } from '../../types';

/** Shown when the site has nothing to show. */
const EMPTY_CONTENT = '<div></div>';

/** For scripts, which leave Angular's zone with their first `await`: what the function changes would not be shown. */
const inZone =
  <Args extends unknown[], Result>(run: (...args: Args) => Result) =>
  (...args: Args): Result =>
    Zone.run(() => run(...args));

/** Tells how a load has ended. */
export interface CoreSitePluginsContentLoadedData {
  refresh: boolean;
  success: boolean;
}

/** Shows what a method of a plugin answers. Its template can have it read again, replaced, or other content opened. */
@Component({ selector: 'core-site-plugins-plugin-content', templateUrl: './plugin-content.html', standalone: false })
export class CoreSitePluginsPluginContentComponent implements OnInit, DoCheck {
  @Input() component = '';
  @Input() method = '';
  @Input() args?: CoreSitePluginsArgs;
  /** What the handler's init method has answered. */
  @Input() initResult?: CoreSitePluginsContent | null;
  /** Values for the template. Later changes reach it as well. */
  @Input() data?: Record<string, unknown>;
  @Input() preSets?: CoreSiteWSPreSets;
  /** Title of the page around. Pages that are opened from here have it when they get none of their own. */
  @Input() pageTitle?: string;
  /** Says whether the content is read again. */
  @Output() readonly onLoadingContent = new EventEmitter<boolean | undefined>();
  @Output() readonly onContentLoaded = new EventEmitter<CoreSitePluginsContentLoadedData>();

  @ViewChild(CoreCompileHtmlComponent) compileComponent?: CoreCompileHtmlComponent;

  /** The template. */
  content?: string;
  javascript?: string;
  otherData?: Record<string, unknown>;
  jsData?: Record<string, unknown>;
  forceCompile = false;
  dataLoaded = false;
  /** Tells that everything is about to be read again. */
  readonly invalidateObservable = new Subject<void>();

  private lastLoad = 0;
  private readonly differ = inject(KeyValueDiffers).find({}).create<string, unknown>();

  ngOnInit(): void {
    void this.fetchContent();
  }

  ngDoCheck(): void {
    if (this.data && this.jsData && this.differ.diff(this.data)) Object.assign(this.jsData, this.data);
  }

  /** Reads the content and shows it. */
  async fetchContent(refresh?: boolean): Promise<void> {
    this.onLoadingContent.emit(refresh);
    this.forceCompile = false;
    const { component, method, args, initResult } = this;
    const load = ++this.lastLoad;
    try {
      const content = await CoreSitePlugins.getContent(component, method, args, { component, ...this.preSets });
      // other content was asked for meanwhile, and takes this place
      if (load !== this.lastLoad) return;
      this.content = content.templates[0]?.html ?? '';
      this.javascript = content.javascript;
      this.otherData = content.otherdata;
      this.data ??= {};
      // takes note of the values, which `jsData` gets below, so that only later changes are passed on
      this.differ.diff(this.data);
      // a new record: the page that has opened this one may use the same data
      this.jsData = {
        ...this.data,
        ...CoreSitePlugins.createDataForJS(initResult, content),
        fetchContent: inZone(this.fetchContent.bind(this)),
        openContent: inZone(this.openContent.bind(this)),
        refreshContent: inZone(this.refreshContent.bind(this)),
        updateContent: inZone(this.updateContent.bind(this)),
        updateModuleCourseContent: this.updateModuleCourseContent.bind(this),
      };
      this.forceCompile = true;
      this.onContentLoaded.emit({ refresh: !!refresh, success: true });
    } catch (error) {
      if (load !== this.lastLoad) return;
      this.content = EMPTY_CONTENT;
      this.javascript = undefined;
      this.onContentLoaded.emit({ refresh: !!refresh, success: false });
      void CoreDomUtils.showErrorModalDefault(error, 'core.errorloadingcontent', true);
    }
    this.dataLoaded = true;
  }

  /**
   * Opens other content of the plugin in a page of its own.
   *
   * @param jsData Values for its template; true for those of this one.
   */
  async openContent(
    title: string,
    args?: CoreSitePluginsArgs | null,
    component?: string | null,
    method?: string | null,
    jsData?: Record<string, unknown> | true,
    preSets?: CoreSiteWSPreSets,
    ptrEnabled?: CoreSitePluginsFlag,
  ): Promise<void> {
    args ??= {};
    await CoreNavigator.navigateToSitePath(getContentPath(component || this.component, method || this.method, args), {
      params: {
        title,
        ...toPageArgs(args),
        initResult: this.initResult,
        jsData: jsData === true ? this.data : jsData,
        preSets,
        ptrEnabled,
      },
    });
  }

  /** Reads the content again from the site. */
  async refreshContent(showSpinner = true): Promise<void> {
    if (showSpinner) this.dataLoaded = false;
    this.invalidateObservable.next();
    try {
      await CoreSitePlugins.invalidateContent(this.component, this.method, this.args);
    } finally {
      await this.fetchContent(true);
    }
  }

  /** Shows other content in the same place. What is not given stays. */
  updateContent(
    args: CoreSitePluginsArgs,
    component?: string | null,
    method?: string | null,
    jsData?: Record<string, unknown>,
    preSets?: CoreSiteWSPreSets,
  ): void {
    this.args = args;
    this.component = component || this.component;
    this.method = method || this.method;
    this.preSets = preSets ?? this.preSets;
    this.dataLoaded = false;
    if (jsData) this.data = { ...this.data, ...jsData };
    void this.fetchContent();
  }

  /** Calls a function of the template's component, if it has it. */
  callComponentFunction<T = unknown>(name: string, params?: readonly unknown[]): T | undefined {
    return this.compileComponent?.callComponentFunction<T>(name, params);
  }

  /**
   * Has the course page read again what it shows of an activity.
   *
   * @param alreadyFetched Whether the site was asked already.
   */
  updateModuleCourseContent(cmId: number, alreadyFetched?: boolean): void {
    CoreEvents.trigger(UPDATE_COURSE_CONTENT, { cmId, alreadyFetched });
  }

  /** Brings what is stored of the content up to date, and leaves the page as it is. */
  async updateCachedContent(): Promise<void> {
    const { component, method, args, preSets } = this;
    await CoreSitePlugins.getContent(component, method, args, {
      component,
      ...preSets,
      ...CoreSites.getReadingStrategyPreSets(CoreSitesReadingStrategy.ONLY_NETWORK),
    });
  }
}
