import type { SiteErrorAnswer } from '@/protocol';

/** The site says no. Functions throw it. */
export class SiteRefusal extends Error {
  constructor(readonly errorcode: string, message = errorcode, readonly exception = 'kestro_exception', readonly debuginfo?: string) {
    super(message);
  }

  toAnswer(): SiteErrorAnswer {
    const { exception, errorcode, message, debuginfo } = this;
    return debuginfo ? { exception, errorcode, message, debuginfo } : { exception, errorcode, message };
  }
}

/** The app has sent something that the function doesn't take. */
export function invalidParameter(debuginfo: string): SiteRefusal {
  return new SiteRefusal('invalidparameter', 'Invalid parameter value detected', 'invalid_parameter_exception', debuginfo);
}

/** What the site sends: an answer, or why there is none. */
export function answerOrRefusal(answer: () => unknown): unknown {
  try {
    return answer() ?? null;
  } catch (error) {
    return toRefusal(error);
  }
}

function toRefusal(error: unknown): SiteErrorAnswer {
  if (error instanceof SiteRefusal) return error.toAnswer();
  console.error(error); // a mistake of the demo site itself
  return new SiteRefusal('generalexceptionmessage', String(error)).toAnswer();
}
