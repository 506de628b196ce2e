import { CoreConstants } from '@/core/constants';

/** Writes log entries with the name of a class. */
export interface CoreLogger {
  debug(message: string, ...data: unknown[]): void;
  log(message: string, ...data: unknown[]): void;
  info(message: string, ...data: unknown[]): void;
  warn(message: string, ...data: unknown[]): void;
  error(message: string, ...data: unknown[]): void;
}

type Level = keyof CoreLogger;

// Users only get warnings and errors in the console, developers get everything.
const QUIET_LEVELS: Level[] = CoreConstants.BUILD.isDevelopment ? [] : ['debug', 'log', 'info'];

/** Creates loggers. */
export class CoreLoggerProvider {
  static getInstance(className: string): CoreLogger {
    const write =
      (level: Level) =>
      (message: string, ...data: unknown[]): void => {
        if (!QUIET_LEVELS.includes(level)) console[level](`${className}: ${message}`, ...data);
      };
    return {
      debug: write('debug'),
      log: write('log'),
      info: write('info'),
      warn: write('warn'),
      error: write('error'),
    };
  }
}

export const CoreLogger = CoreLoggerProvider;
