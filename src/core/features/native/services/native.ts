import { Injectable } from '@angular/core';
import { type AsyncInstance, asyncInstance } from '@/core/classes/async-instance';
import { CoreError } from '@/core/classes/errors/error';
import { CorePlatform } from '@/core/services/platform';
import { KestroApp, makeSingletonProxy } from '@/core/singletons';
import type { InstallReferrer, KestroAppPlugins, SecureStorage } from '@/device';

type PluginName = keyof KestroAppPlugins;

/** Gives access to the app's own additions to the device. */
@Injectable({ providedIn: 'root' })
export class CoreNativeService {
  private readonly plugins = new Map<PluginName, AsyncInstance<object>>();
  private readonly mocks: Partial<KestroAppPlugins> = {};

  /** A holder whose operations wait for the plugin; each of them fails when the device lacks it. Only Android has referrers. */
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

  /** Sets what stands in for a plugin off phones. */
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
