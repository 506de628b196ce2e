const START = '<span class="nolink">';
const END = '</span>';
const TAG = /<[a-z/!][^>]*>/iy;

/** What ends a formula in a block of its own, by what begins it. */
const BLOCK_ENDS: Record<string, string> = { '\\[': '\\]', $$: '$$' };

/** Marks each formula of an HTML text, so that nothing else is done to it. */
export function wrapFormulas(text: string): string {
  let blockEnd: string | undefined,
    start = -1,
    result = '',
    copied = 0;

  for (let end = 1; end < text.length; end++) {
    TAG.lastIndex = end - 1;
    const tag = TAG.exec(text);
    // tags are skipped: a formula within an attribute must not be marked
    if (tag) {
      end += tag[0].length - 1;
      continue;
    }

    const pair = text.slice(end - 1, end + 1);
    if (blockEnd ? pair === blockEnd : pair === '\\)' && start >= 0) {
      result += text.slice(copied, start) + START + text.slice(start, ++end) + END;
      copied = end;
      blockEnd = undefined;
      start = -1;
    } else if (!blockEnd && (pair in BLOCK_ENDS || pair === '\\(')) {
      blockEnd = BLOCK_ENDS[pair];
      start = end - 1;
    }
  }
  return result + text.slice(copied);
}
