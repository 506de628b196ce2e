import { CoreConstants } from '@/core/constants';

/** Writes the log entries of one class. */
export interface CoreLogger {
  debug(message: string, ...data: unknown[]): void;
  log(message: string, ...data: unknown[]): void;
  info(message: string, ...data: unknown[]): void;
  warn(message: string, ...data: unknown[]): void;
  error(message: string, ...data: unknown[]): void;
}

type Level = keyof CoreLogger;

// A user's console holds what went wrong, a developer's also what went on.
const QUIET_LEVELS: Level[] = CoreConstants.BUILD.isDevelopment ? [] : ['debug', 'log', 'info'];

/** Gives each class a logger of its own. */
export class CoreLoggerProvider {
  static getInstance(className: string): CoreLogger {
    const write = (level: Level) => (message: string, ...data: unknown[]): void => {
      if (!QUIET_LEVELS.includes(level)) console[level](`${className}: ${message}`, ...data);
    };
    return { debug: write('debug'), log: write('log'), info: write('info'), warn: write('warn'), error: write('error') };
  }
}

export const CoreLogger = CoreLoggerProvider;
