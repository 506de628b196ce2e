import type { AddonModQuizAccessRuleHandler } from '../services/access-rules-delegate';
import { AddonModQuizAccessDelayBetweenAttemptsHandler } from './delaybetweenattempts/handler';
import { AddonModQuizAccessIpAddressHandler } from './ipaddress/handler';
import { AddonModQuizAccessNumAttemptsHandler } from './numattempts/handler';
import { AddonModQuizAccessOfflineAttemptsHandler } from './offlineattempts/handler';
import { AddonModQuizAccessOpenCloseDateHandler } from './openclosedate/handler';
import { AddonModQuizAccessPasswordHandler } from './password/handler';
import { AddonModQuizAccessSafeBrowserHandler } from './safebrowser/handler';
import { AddonModQuizAccessSecureWindowHandler } from './securewindow/handler';
import { AddonModQuizAccessTimeLimitHandler } from './timelimit/handler';

/** The access rules that the app knows by itself. Plugins of sites bring others. */
export const accessRuleHandlers = (): AddonModQuizAccessRuleHandler[] => [
  AddonModQuizAccessDelayBetweenAttemptsHandler,
  AddonModQuizAccessIpAddressHandler,
  AddonModQuizAccessNumAttemptsHandler,
  AddonModQuizAccessOfflineAttemptsHandler,
  AddonModQuizAccessOpenCloseDateHandler,
  AddonModQuizAccessPasswordHandler,
  AddonModQuizAccessSafeBrowserHandler,
  AddonModQuizAccessSecureWindowHandler,
  AddonModQuizAccessTimeLimitHandler,
];
