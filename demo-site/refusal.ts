import type { SiteErrorAnswer } from '@/protocol';

/** An error that functions throw to refuse a call. The site sends it to the app. */
export class SiteRefusal extends Error {
  constructor(
    readonly errorcode: string,
    message = errorcode,
    readonly exception = 'kestro_exception',
    readonly debuginfo?: string,
  ) {
    super(message);
  }

  toAnswer(): SiteErrorAnswer {
    const { exception, errorcode, message, debuginfo } = this;
    return debuginfo ? { exception, errorcode, message, debuginfo } : { exception, errorcode, message };
  }
}

/** For calls with missing or wrong parameters. */
export function invalidParameter(debuginfo: string): SiteRefusal {
  return new SiteRefusal(
    'invalidparameter',
    'Invalid parameter value detected',
    'invalid_parameter_exception',
    debuginfo,
  );
}

/** For ids that the site doesn't know. */
export const missingRecord = (table: string): SiteRefusal =>
  new SiteRefusal(
    'invalidrecord',
    `Can't find data record in database table ${table}.`,
    'dml_missing_record_exception',
  );

/** The answer of a function, or the error with which it has refused the call. */
export function answerOrRefusal(answer: () => unknown): unknown {
  try {
    return answer() ?? null;
  } catch (error) {
    return toRefusal(error);
  }
}

function toRefusal(error: unknown): SiteErrorAnswer {
  if (error instanceof SiteRefusal) return error.toAnswer();
  // an error of another type is a mistake in the demo site itself
  console.error(error);
  return new SiteRefusal('generalexceptionmessage', String(error)).toAnswer();
}
