import { Directive, Input, type OnInit, type Type, ViewChild } from '@angular/core';
import { CoreDynamicComponent } from '@/core/components/dynamic/dynamic';
import type { CoreRefresher } from '@/core/components/load-error/types';
import type { CoreWSFile } from '@/core/services/file-helper';
import { CoreLogger } from '@/core/singletons/logger';
import { ADDON_MOD_ASSIGN_COMPONENT } from '../constants';
import { getSubmissionPluginAttachments, getSubmissionPluginText } from '../services/assign/states';
import type { AddonModAssignAssign, AddonModAssignPlugin, AddonModAssignSubmission } from '../types';

/** What the components need from the delegate for their kind of plugin. */
interface PluginDelegate {
  whenHandlersUpdated(): Promise<void>;
  getPluginName(plugin: AddonModAssignPlugin): string | undefined;
  isPluginSupported(type: string): boolean;
}

/**
 * Base class of the components that show a plugin of an assignment. They use the component of the plugin's handler. If
 * there is no handler, they show the text and the files of the plugin. Their template is `plugin-host.html`.
 */
@Directive()
export abstract class AddonModAssignPluginHost implements OnInit {
  @Input() assign!: AddonModAssignAssign;
  @Input() submission!: AddonModAssignSubmission;
  @Input() plugin?: AddonModAssignPlugin;
  /** Whether it is being edited. */
  @Input() edit = false;

  readonly component = ADDON_MOD_ASSIGN_COMPONENT;
  pluginComponent?: Type<unknown>;
  /** The inputs of the plugin's component. */
  data?: object;
  text = '';
  files: CoreWSFile[] = [];
  notSupported = false;
  /** Whether the text and files can be shown. */
  pluginLoaded = false;
  /** Whether the plugin's component could not be loaded, which happens on a bad line. */
  hasFailed = false;

  /** Key of the text that says that there is no handler. */
  abstract readonly notSupportedText: string;
  protected abstract readonly delegate: PluginDelegate;

  @ViewChild(CoreDynamicComponent) private dynamicComponent?: CoreDynamicComponent;
  private readonly logger = CoreLogger.getInstance('AddonModAssignPluginHost');

  async ngOnInit(): Promise<void> {
    await this.load();
  }

  /** Loads the component of the plugin. After a failure, this can be called again. */
  async load(refresher?: CoreRefresher): Promise<void> {
    try {
      await this.loadPlugin();
      this.hasFailed = false;
    } catch (error) {
      this.logger.error(`The plugin '${this.plugin?.type}' could not be loaded`, error);
      this.hasFailed = true;
    } finally {
      refresher?.complete();
    }
  }

  /** Whether the plugin has loaded, so that its part of the form can be read. */
  get isReady(): boolean {
    if (!this.pluginComponent) return this.pluginLoaded;
    const instance = this.dynamicComponent?.instance as { isReady?: boolean } | undefined;
    return !!instance && instance.isReady !== false;
  }

  /** Makes everything old that the plugin's component has read, so that the site is asked again. */
  async invalidate(): Promise<void> {
    await this.dynamicComponent?.callComponentMethod<Promise<void>>('invalidate');
  }

  protected abstract findComponent(plugin: AddonModAssignPlugin): Promise<Type<unknown> | undefined>;
  protected abstract getData(plugin: AddonModAssignPlugin): object;

  private async loadPlugin(): Promise<void> {
    const { plugin, delegate } = this;
    await delegate.whenHandlersUpdated();
    const name = plugin && delegate.getPluginName(plugin);
    if (!name) {
      this.pluginLoaded = true;
      return;
    }

    plugin.name = name;
    const pluginComponent = await this.findComponent(plugin);
    if (pluginComponent) {
      this.data = this.getData(plugin);
      this.pluginComponent = pluginComponent;
      return;
    }
    this.text = getSubmissionPluginText(plugin);
    this.files = getSubmissionPluginAttachments(plugin);
    this.notSupported = !delegate.isPluginSupported(plugin.type);
    this.pluginLoaded = true;
  }
}
