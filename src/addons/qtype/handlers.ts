import type { CoreQuestionHandler } from '@/core/features/question/classes/question-handler';
import { AddonQtypeCalculatedHandler } from './calculated/handler';
import { AddonQtypeDdMarkerHandler } from './ddmarker/handler';
import { AddonQtypeDdmatchHandler } from './ddmatch/handler';
import { AddonQtypeDdwtosHandler } from './ddwtos/handler';
import { AddonQtypeDescriptionHandler } from './description/handler';
import { AddonQtypeEssayHandler } from './essay/handler';
import { AddonQtypeGapSelectHandler } from './gapselect/handler';
import { AddonQtypeMatchHandler } from './match/handler';
import { AddonQtypeMultiAnswerHandler } from './multianswer/handler';
import { AddonQtypeMultichoiceHandler } from './multichoice/handler';
import { AddonQtypeNumericalHandler } from './numerical/handler';
import { AddonQtypeRandomSaMatchHandler } from './randomsamatch/handler';
import { AddonQtypeShortAnswerHandler } from './shortanswer/handler';
import { AddonQtypeTrueFalseHandler } from './truefalse/handler';

/** The types of questions that the app knows. */
export const questionTypeHandlers = (): CoreQuestionHandler[] => [
  AddonQtypeCalculatedHandler,
  AddonQtypeDdMarkerHandler,
  AddonQtypeDdwtosHandler,
  AddonQtypeDdmatchHandler,
  AddonQtypeDescriptionHandler,
  AddonQtypeEssayHandler,
  AddonQtypeGapSelectHandler,
  AddonQtypeMatchHandler,
  AddonQtypeMultiAnswerHandler,
  AddonQtypeMultichoiceHandler,
  AddonQtypeNumericalHandler,
  AddonQtypeRandomSaMatchHandler,
  AddonQtypeShortAnswerHandler,
  AddonQtypeTrueFalseHandler,
];
