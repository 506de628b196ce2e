import type { CoreBlockRecord } from '../types';
import { readConfigs } from './read-configs';

/**
 * The blocks as the site has them now. If a block still has the same settings, its old record is kept and gets the new
 * texts. With a new record, the block would be created and loaded again, and what the user has done in it would be
 * lost.
 */
export function keepBlocks(before: readonly CoreBlockRecord[], now: readonly CoreBlockRecord[]): CoreBlockRecord[] {
  [...before, ...now].forEach(readConfigs); // the components that show blocks have done so already
  const known = new Map(before.map((block) => [describe(block), block]));
  return now.map((block) => {
    const kept = known.get(describe(block));
    return kept ? Object.assign(kept, { contents: block.contents }) : block;
  });
}

function describe({ name, instanceid, region, visible, configs }: CoreBlockRecord): string {
  return JSON.stringify([name, instanceid, region, visible, configs]);
}
