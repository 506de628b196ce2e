import type { CoreWSSplitRequest } from '@/core/classes/site/types';
import type { CoreWSTextParams } from './types';

/** Whether a list parameter is longer than the site takes at once. */
export function needsPortions(params: Readonly<Record<string, unknown>>, split?: CoreWSSplitRequest): split is CoreWSSplitRequest {
  const list = split && params[split.param];
  return Array.isArray(list) && list.length > split!.maxLength;
}

/** Calls once for each portion of the list, one after the other, and puts the answers together. */
export async function callInPortions<T>(
  params: CoreWSTextParams,
  { param, maxLength }: CoreWSSplitRequest,
  call: (params: CoreWSTextParams) => Promise<T>,
): Promise<T> {
  const list = params[param] as CoreWSTextParams[string][];
  const answers: T[] = [];
  for (let start = 0; start < list.length; start += maxLength) {
    answers.push(await call({ ...params, [param]: list.slice(start, start + maxLength) }));
  }

  return answers.reduce(joinAnswers);
}

/** Joins the lists of two answers. Of everything else, the first one's counts. */
function joinAnswers<T>(first: T, second: T): T {
  if (Array.isArray(first)) return first.concat(second) as T;
  if (typeof first !== 'object' || !first || typeof second !== 'object' || !second) return first;

  const joined = { ...second, ...first } as Record<string, unknown>;
  for (const [name, value] of Object.entries(second)) {
    const before = (first as Record<string, unknown>)[name];
    if (Array.isArray(value) && Array.isArray(before)) joined[name] = before.concat(value);
  }
  return joined as T;
}
