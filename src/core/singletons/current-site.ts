import type { CoreSite } from '@/core/classes/site/site';

/** The current site, for base classes. These can't import `CoreSites`, as it needs classes that derive from them. */
export class CoreCurrentSite {
  private static find: () => CoreSite | undefined = () => undefined;

  static get(): CoreSite | undefined {
    return this.find();
  }

  /** The service for sites sets the function that finds the current one. */
  static provide(find: () => CoreSite | undefined): void {
    this.find = find;
  }
}
