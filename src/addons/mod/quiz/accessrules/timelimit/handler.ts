/*
 * Asks for a confirmation before a new attempt, shows the limit for that, and decides whether the
 * remaining time is displayed.
 */
import { Injectable, type Type } from '@angular/core';
import { makeSingletonProxy } from '@/core/singletons';
import type { AddonModQuizAttemptWSData, AddonModQuizQuizWSData } from '../../types';
import { AddonModQuizAccessRuleBaseHandler } from '../base-handler';

/** An attempt takes no longer than some time. */
@Injectable({ providedIn: 'root' })
export class AddonModQuizAccessTimeLimitHandlerService extends AddonModQuizAccessRuleBaseHandler {
  name = 'AddonModQuizAccessTimeLimit';
  ruleName = 'quizaccess_timelimit';

  /** Asks before an attempt begins, so that nobody starts the clock by accident. */
  override isPreflightCheckRequired(_quiz: AddonModQuizQuizWSData, attempt?: AddonModQuizAttemptWSData): boolean {
    return !attempt;
  }

  async getPreflightComponent(): Promise<Type<unknown>> {
    return (await import('../components.module')).AddonModQuizAccessTimeLimitComponent;
  }

  /**
   * Hides the time only for a preview that is past its end. With an end of 1000 and a time of
   * 1010, a preview shows nothing, while an ordinary attempt still does; at exactly 1000 both show
   * it.
   */
  shouldShowTimeLeft({ preview }: AddonModQuizAttemptWSData, endTime: number, timeNow: number): boolean {
    return !(preview && timeNow > endTime);
  }
}

export const AddonModQuizAccessTimeLimitHandler = makeSingletonProxy(AddonModQuizAccessTimeLimitHandlerService);
