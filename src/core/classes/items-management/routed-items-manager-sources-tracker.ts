import { CoreSites } from '@/core/services/sites';
import type { CoreRoutedItemsManagerSource } from './routed-items-manager-source';

/** A class of sources. */
export interface CoreRoutedItemsManagerSourceClass<
  Source extends CoreRoutedItemsManagerSource,
  Args extends unknown[],
> {
  new (...args: Args): Source;
  /** Answers the same text for arguments that mean the same source. By default, all arguments count. */
  getSourceId?(...args: Args): string;
}

interface TrackedSource {
  source: CoreRoutedItemsManagerSource;
  holders: Set<unknown>;
}

/**
 * The list, the pages of its items, and the swipes between them share one source. It is kept as long as one of them is
 * open.
 */
export class CoreRoutedItemsManagerSourcesTracker {
  private static readonly sources = new Map<unknown, Map<string, TrackedSource>>();

  /** The source of the class for these arguments, if there is one. */
  static getSource<Source extends CoreRoutedItemsManagerSource, Args extends unknown[]>(
    sourceClass: CoreRoutedItemsManagerSourceClass<Source, Args>,
    args: Args,
  ): Source | null {
    return (this.sources.get(sourceClass)?.get(idOf(sourceClass, args))?.source as Source | undefined) ?? null;
  }

  static getOrCreateSource<Source extends CoreRoutedItemsManagerSource, Args extends unknown[]>(
    sourceClass: CoreRoutedItemsManagerSourceClass<Source, Args>,
    args: Args,
  ): Source {
    const existing = this.getSource(sourceClass, args);
    if (existing) return existing;

    const source = new sourceClass(...args);
    const ofClass = this.sources.get(sourceClass) ?? new Map<string, TrackedSource>();
    this.sources.set(sourceClass, ofClass.set(idOf(sourceClass, args), { source, holders: new Set() }));
    return source;
  }

  /** Keeps a source for as long as the holder needs it. */
  static addReference(source: CoreRoutedItemsManagerSource, holder: unknown): void {
    this.find(source)?.tracked.holders.add(holder);
  }

  /** Forgets a source once its last holder has let go of it. */
  static removeReference(source: CoreRoutedItemsManagerSource, holder: unknown): void {
    const { tracked, forget } = this.find(source) ?? {};
    if (tracked?.holders.delete(holder) && !tracked.holders.size) forget?.();
  }

  private static find(
    source: CoreRoutedItemsManagerSource,
  ): { tracked: TrackedSource; forget: () => void } | undefined {
    for (const ofClass of this.sources.values()) {
      for (const [id, tracked] of ofClass) {
        if (tracked.source === source) return { tracked, forget: () => void ofClass.delete(id) };
      }
    }
    return undefined;
  }
}

/** The id includes the account, so that nobody sees what was loaded for another user. */
function idOf<Args extends unknown[]>(
  sourceClass: CoreRoutedItemsManagerSourceClass<CoreRoutedItemsManagerSource, Args>,
  args: Args,
): string {
  return `${CoreSites.getCurrentSiteId()}#${sourceClass.getSourceId?.(...args) ?? JSON.stringify(args)}`;
}
