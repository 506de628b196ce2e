import { Directive, Input, type OnInit, type Type, ViewChild } from '@angular/core';
import { CoreDynamicComponent } from '@/core/components/dynamic/dynamic';
import type { CoreRefresher } from '@/core/components/load-error/types';
import type { CoreWSFile } from '@/core/services/file-helper';
import { CoreLogger } from '@/core/singletons/logger';
import { ADDON_MOD_ASSIGN_COMPONENT } from '../constants';
import { getSubmissionPluginAttachments, getSubmissionPluginText } from '../services/assign/states';
import type { AddonModAssignAssign, AddonModAssignPlugin, AddonModAssignSubmission } from '../types';

/** What a host wants to know of its delegate. */
interface PluginDelegate {
  whenHandlersUpdated(): Promise<void>;
  getPluginName(plugin: AddonModAssignPlugin): string | undefined;
  isPluginSupported(type: string): boolean;
}

/** Base of what shows a plugin by the component of its handler or, without one, its text and files. Its template is `plugin-host.html`. */
@Directive()
export abstract class AddonModAssignPluginHost implements OnInit {
  @Input() assign!: AddonModAssignAssign;
  @Input() submission!: AddonModAssignSubmission;
  @Input() plugin?: AddonModAssignPlugin;
  /** Whether it is being edited. */
  @Input() edit = false;

  readonly component = ADDON_MOD_ASSIGN_COMPONENT;
  pluginComponent?: Type<unknown>;
  /** What the plugin's component is given. */
  data?: object;
  text = '';
  files: CoreWSFile[] = [];
  notSupported = false;
  /** Whether the text and files can be shown. */
  pluginLoaded = false;
  /** Whether its component could not be loaded, as on a bad line. */
  hasFailed = false;

  /** Key of the text that says that there is no handler. */
  abstract readonly notSupportedText: string;
  protected abstract readonly delegate: PluginDelegate;

  @ViewChild(CoreDynamicComponent) private dynamicComponent?: CoreDynamicComponent;
  private readonly logger = CoreLogger.getInstance('AddonModAssignPluginHost');

  async ngOnInit(): Promise<void> {
    await this.load();
  }

  /** Can be tried again when it has failed. */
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

  /** Whether the plugin can be read from the form around it. */
  get isReady(): boolean {
    if (!this.pluginComponent) return this.pluginLoaded;
    const instance = this.dynamicComponent?.instance as { isReady?: boolean } | undefined;
    return !!instance && instance.isReady !== false;
  }

  /** Has the site asked again for what the plugin's component has read. */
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
