/*
 * Supplies defaults for block handlers: enabled, but without anything to show until
 * getDisplayData() is overridden.
 */
import type { CoreBlockDisplayData, CoreBlockHandler, CoreBlockRecord } from '../types';

/** Base of the handlers of blocks. */
export class CoreBlockBaseHandler implements CoreBlockHandler {
  name = 'CoreBlockBase';
  blockName = 'base';

  async isEnabled(): Promise<boolean> {
    return true;
  }

  getDisplayData(
    block: CoreBlockRecord,
    contextLevel: string,
    instanceId: number,
  ): CoreBlockDisplayData | undefined | Promise<CoreBlockDisplayData | undefined> {
    void [block, contextLevel, instanceId]; // unused here
    // CoreBlockComponent goes on waiting after undefined, as its first() accepts only real display
    // data.
    return undefined;
  }
}
