/** Function of a site that makes several calls at once. */
export const BATCH_FUNCTION = 'tool_mobile_call_external_functions';

/** One call of a batch. Settings are written without their prefix "kestrows", and booleans as "1" or "0". */
export interface BatchRequest {
  function: string;
  /** Parameters as JSON. */
  arguments: string;
  settingfilter?: string;
  settingfileurl?: string;
  [setting: string]: string | undefined;
}

export interface BatchResponse {
  error: boolean;
  /** Answer as JSON. */
  data?: string;
  /** Error as JSON, if the site has refused the call. */
  exception?: string;
}

/** Answers in the order of the requests. If the site runs out of time, there are fewer answers than requests. */
export interface BatchAnswer {
  responses: BatchResponse[];
}
