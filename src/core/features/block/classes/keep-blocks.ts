import type { CoreBlockRecord } from '../types';

/**
 * The blocks as the site has them now. Those with the same settings as before keep their records, and get their new texts there: in a new
 * record a block would be drawn and loaded again, with the loss of what the user has done in it.
 */
export function keepBlocks(before: readonly CoreBlockRecord[], now: readonly CoreBlockRecord[]): CoreBlockRecord[] {
  const known = new Map(before.map((block) => [describe(block), block]));
  return now.map((block) => {
    const kept = known.get(describe(block));
    return kept ? Object.assign(kept, { contents: block.contents }) : block;
  });
}

function describe({ name, instanceid, region, visible, configs }: CoreBlockRecord): string {
  return JSON.stringify([name, instanceid, region, visible, configs]);
}
