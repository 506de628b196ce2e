import type { CoreWSSplitRequest } from '@/core/classes/site/types';
import type { CoreWSTextParams } from './types';

/** Whether a parameter has a longer list than the site accepts in one call. */
export function needsPortions(
  params: Readonly<Record<string, unknown>>,
  split?: CoreWSSplitRequest,
): split is CoreWSSplitRequest {
  const list = split && params[split.param];
  return Array.isArray(list) && list.length > split!.maxLength;
}

/** Makes one call after the other, each with a part of the list, and joins the answers. */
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

/** Joins two answers. Their lists are joined, and all other values are taken from the first one. */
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
