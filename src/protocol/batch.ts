/** Calls several functions at once. */
export const BATCH_FUNCTION = 'tool_mobile_call_external_functions';

/** One call of a batch. A setting stands beside it without its "kestrows", flags as "1" or "0". */
export interface BatchRequest {
  function: string;
  /** JSON text of the parameters. */
  arguments: string;
  settingfilter?: string;
  settingfileurl?: string;
  [setting: string]: string | undefined;
}

export interface BatchResponse {
  error: boolean;
  /** JSON text of the answer. */
  data?: string;
  /** JSON text of the refusal. */
  exception?: string;
}

/** In the order of the requests; a site in a hurry answers fewer. */
export interface BatchAnswer {
  responses: BatchResponse[];
}
