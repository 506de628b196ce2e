import type { AddonModDataFieldHandler } from '../classes/field-handler';
import { AddonModDataFieldCheckboxHandler } from './checkbox/handler';
import { AddonModDataFieldDateHandler } from './date/handler';
import { AddonModDataFieldFileHandler } from './file/handler';
import { AddonModDataFieldLatlongHandler } from './latlong/handler';
import { AddonModDataFieldMenuHandler } from './menu/handler';
import { AddonModDataFieldMultimenuHandler } from './multimenu/handler';
import { AddonModDataFieldNumberHandler } from './number/handler';
import { AddonModDataFieldPictureHandler } from './picture/handler';
import { AddonModDataFieldRadiobuttonHandler } from './radiobutton/handler';
import { AddonModDataFieldTextHandler } from './text/handler';
import { AddonModDataFieldTextareaHandler } from './textarea/handler';
import { AddonModDataFieldUrlHandler } from './url/handler';

/** The handlers of all field types that the app supports. */
export const fieldHandlers = (): AddonModDataFieldHandler[] => [
  AddonModDataFieldCheckboxHandler,
  AddonModDataFieldDateHandler,
  AddonModDataFieldFileHandler,
  AddonModDataFieldLatlongHandler,
  AddonModDataFieldMenuHandler,
  AddonModDataFieldMultimenuHandler,
  AddonModDataFieldNumberHandler,
  AddonModDataFieldPictureHandler,
  AddonModDataFieldRadiobuttonHandler,
  AddonModDataFieldTextHandler,
  AddonModDataFieldTextareaHandler,
  AddonModDataFieldUrlHandler,
];
