import type { AddonModAssignSubmissionHandler } from '../services/submission-delegate';
import { AddonModAssignSubmissionCommentsHandler } from './comments/handler';
import { AddonModAssignSubmissionFileHandler } from './file/handler';
import { AddonModAssignSubmissionOnlineTextHandler } from './onlinetext/handler';

/** The kinds of work that the app knows by itself. Plugins of sites bring others. */
export const submissionHandlers = (): AddonModAssignSubmissionHandler[] => [
  AddonModAssignSubmissionCommentsHandler,
  AddonModAssignSubmissionFileHandler,
  AddonModAssignSubmissionOnlineTextHandler,
];
