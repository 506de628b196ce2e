import { Injectable } from '@angular/core';
import { type AsyncInstance, asyncInstance } from '@/core/classes/async-instance';
import { CoreError } from '@/core/classes/errors/error';
import { CorePlatform } from '@/core/services/platform';
import { KestroApp, makeSingletonProxy } from '@/core/singletons';
import type { InstallReferrer, KestroAppPlugins, SecureStorage } from '@/device';

type PluginName = keyof KestroAppPlugins;

/** Gives access to the app's own plugins for the device. */
@Injectable({ providedIn: 'root' })
export class CoreNativeService {
  private readonly plugins = new Map<PluginName, AsyncInstance<object>>();
  private readonly mocks: Partial<KestroAppPlugins> = {};

  /**
   * An object with the methods of a plugin, which wait until the plugin has loaded. They fail if the device doesn't
   * have it. Only Android has install referrers.
   */
  plugin(name: 'secureStorage'): AsyncInstance<SecureStorage>;
  plugin(name: 'installReferrer'): AsyncInstance<InstallReferrer> | undefined;
  plugin(name: PluginName): AsyncInstance<object> | undefined {
    if (name === 'installReferrer' && !CorePlatform.isAndroid()) return;

    const known = this.plugins.get(name);
    if (known) return known;
    const plugin = asyncInstance<object>(() => this.findPlugin(name));
    this.plugins.set(name, plugin);

    return plugin;
  }

  /** Sets the replacement for a plugin in browsers. */
  registerBrowserMock<Name extends PluginName>(name: Name, mock: KestroAppPlugins[Name]): void {
    Object.assign(this.mocks, { [name]: mock });
  }

  private async findPlugin(name: PluginName): Promise<object> {
    await CorePlatform.ready();
    const plugin = (CorePlatform.isMobile() ? KestroApp : this.mocks)[name];
    if (!plugin) throw new CoreError(`Plugin ${name} not found.`);

    return plugin;
  }
}

export const CoreNative = makeSingletonProxy(CoreNativeService);
