/*
 * Decides when the user must confirm that answers may differ between devices, and supplies both
 * the confirmation sent with the preflight data and the component that shows the warning.
 */
import { Injectable, type Type } from '@angular/core';
import { makeSingletonProxy } from '@/core/singletons';
import { AddonModQuizSync } from '../../services/quiz-sync';
import type { AddonModQuizAttemptWSData, AddonModQuizPreflightData, AddonModQuizQuizWSData } from '../../types';
import { AddonModQuizAccessRuleBaseHandler } from '../base-handler';

/** Attempts can be made without a connection: the user has to know that other devices may have other answers. */
@Injectable({ providedIn: 'root' })
export class AddonModQuizAccessOfflineAttemptsHandlerService extends AddonModQuizAccessRuleBaseHandler {
  name = 'AddonModQuizAccessOfflineAttempts';
  ruleName = 'quizaccess_offlineattempts';

  override async isPreflightCheckRequired(
    quiz: AddonModQuizQuizWSData,
    attempt?: AddonModQuizAttemptWSData,
    prefetch?: boolean,
  ): Promise<boolean> {
    if (prefetch) return false;
    // A new attempt needs no look at the sync time. For an existing one, with an interval of
    // 300000 ms, a sync 400000 ms ago asks again and one 200000 ms ago does not.
    return !attempt || Date.now() - AddonModQuizSync.syncInterval > (await AddonModQuizSync.getSyncTime(quiz.id));
  }

  /**
   * Sets the confirmation without checking whether the user was asked.
   */
  getFixedPreflightData(_quiz: AddonModQuizQuizWSData, preflightData: AddonModQuizPreflightData): void {
    preflightData['confirmdatasaved'] = '1';
  }

  async getPreflightComponent(): Promise<Type<unknown>> {
    return (await import('../components.module')).AddonModQuizAccessOfflineAttemptsComponent;
  }
}

export const AddonModQuizAccessOfflineAttemptsHandler = makeSingletonProxy(
  AddonModQuizAccessOfflineAttemptsHandlerService,
);
