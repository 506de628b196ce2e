import type { CoreSite } from '@/core/classes/site/site';

/** The site in use, for base classes: they can't import `CoreSites`, which leads to classes that are built on them. */
export class CoreCurrentSite {
  private static find: () => CoreSite | undefined = () => undefined;

  static get(): CoreSite | undefined {
    return this.find();
  }

  /** The site service says here how to find it. */
  static provide(find: () => CoreSite | undefined): void {
    this.find = find;
  }
}
