import type { FormRecord } from '@/protocol';
import type { SiteUser } from './data/users';
import { type Parameters, readParameters, type ValuesOf } from './parameters';
import type { DemoSite } from './site';

/** Who makes a call, and in what form the answer is needed. */
export interface CallContext {
  site: DemoSite;
  user: SiteUser;
  /** The address of a stored file in the form that the caller can open. */
  fileUrl(path: string): string;
  /** The language of the answer, as "pt_br". */
  language: string;
}

export type OpenCallContext = Pick<CallContext, 'site'>;

/** A web service function. Open functions can be used without a token. */
export type SiteFunction =
  | { isOpen: false; run(params: FormRecord, context: CallContext): unknown }
  | { isOpen: true; run(params: FormRecord, context: OpenCallContext): unknown };

/** The web service functions of one feature, by name. */
export type SiteFunctions = Record<string, SiteFunction>;

/**
 * Defines a web service function by its parameters and the code that creates the answer.
 *
 * ```ts
 * core_group_get_activity_groupmode: siteFunction({ cmid: int }, ({ cmid }, { site }) => ({ … })),
 * ```
 */
export function siteFunction<P extends Parameters>(
  parameters: P,
  answer: (params: ValuesOf<P>, context: CallContext) => unknown,
): SiteFunction {
  return { isOpen: false, run: (params, context) => answer(readParameters(params, parameters), context) };
}

/** Defines a function that can be used without a token. */
export function openFunction<P extends Parameters>(
  parameters: P,
  answer: (params: ValuesOf<P>, context: OpenCallContext) => unknown,
): SiteFunction {
  return { isOpen: true, run: (params, context) => answer(readParameters(params, parameters), context) };
}
