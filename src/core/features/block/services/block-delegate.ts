import { Injectable } from '@angular/core';
import { type Observable, Subject } from 'rxjs';
import { CoreDelegate } from '@/core/classes/delegate';
import { CoreSites } from '@/core/services/sites';
import { makeSingletonProxy } from '@/core/singletons';
import { BLOCKS_FEATURE, COURSE_BLOCKS_FEATURE } from '../constants';
import type { CoreBlockDisplayData, CoreBlockHandler, CoreBlockRecord } from '../types';

export type { CoreBlockDisplayData, CoreBlockHandler, CoreBlockRecord } from '../types';

/** Knows how to show each type of block. */
@Injectable({ providedIn: 'root' })
export class CoreBlockDelegateService extends CoreDelegate<CoreBlockHandler> {
  protected override handlerNameProperty = 'blockName';
  protected override featurePrefix = 'CoreBlockDelegate_';

  private readonly updates = new Subject<void>();
  /** Emits when other blocks than before may be supported. */
  readonly blocksUpdateObservable: Observable<void> = this.updates.asObservable();

  constructor() {
    super('CoreBlockDelegate');
  }

  /** Whether blocks of a type can be shown. Before this is certain, wait for `whenHandlersUpdated`. */
  isBlockSupported(name: string): boolean {
    return this.hasHandler(name, true);
  }

  hasSupportedBlock(blocks: CoreBlockRecord[]): boolean {
    return blocks.some(({ name }) => this.isBlockSupported(name));
  }

  /**
   * The data with which a block is shown. Answers nothing when the block can't be shown, or when that isn't known yet.
   */
  async getBlockDisplayData(
    block: CoreBlockRecord,
    contextLevel: string,
    instanceId: number,
  ): Promise<CoreBlockDisplayData | undefined> {
    return this.getHandler(block.name, true)?.getDisplayData(block, contextLevel, instanceId);
  }

  /** The name of the handler for a type of block, even if it is disabled; empty when there is none. */
  getHandlerName(name: string): string {
    return this.getHandler(name)?.name ?? '';
  }

  /** Whether the current site has switched off the blocks of courses. */
  areBlocksDisabledInCourses(): boolean {
    const site = CoreSites.getCurrentSite();
    return !!site && [BLOCKS_FEATURE, COURSE_BLOCKS_FEATURE].some((feature) => site.isFeatureDisabled(feature));
  }

  /** Whether a site has switched off all blocks. */
  async areBlocksDisabled(siteId?: string): Promise<boolean> {
    return (await CoreSites.getSite(siteId)).isFeatureDisabled(BLOCKS_FEATURE);
  }

  protected override updateData(): void {
    this.updates.next();
  }
}

export const CoreBlockDelegate = makeSingletonProxy(CoreBlockDelegateService);
