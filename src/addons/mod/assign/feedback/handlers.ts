import type { AddonModAssignFeedbackHandler } from '../services/feedback-delegate';
import { AddonModAssignFeedbackCommentsHandler } from './comments/handler';
import { AddonModAssignFeedbackEditPdfHandler } from './editpdf/handler';
import { AddonModAssignFeedbackFileHandler } from './file/handler';

/** The kinds of feedback that the app knows by itself. Plugins of sites bring others. */
export const feedbackHandlers = (): AddonModAssignFeedbackHandler[] => [
  AddonModAssignFeedbackCommentsHandler,
  AddonModAssignFeedbackEditPdfHandler,
  AddonModAssignFeedbackFileHandler,
];
