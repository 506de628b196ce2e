import { Injectable } from '@angular/core';
import { CoreSites } from '@/core/services/sites';
import { makeSingletonProxy } from '@/core/singletons';

/** What people have written for others on the site. */
@Injectable({ providedIn: 'root' })
export class AddonBlogProvider {
  async isPluginEnabled(siteId?: string): Promise<boolean> {
    const site = await CoreSites.getSite(siteId);
    return site.wsAvailable('core_blog_get_entries') && site.canUseAdvancedFeature('enableblogs');
  }
}

export const AddonBlog = makeSingletonProxy(AddonBlogProvider);
