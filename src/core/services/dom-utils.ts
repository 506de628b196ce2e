import { Injectable } from '@angular/core';
import type { CoreIonLoadingElement } from '@/core/classes/ion-loading';
import { joinParts } from '@/core/classes/join-parts';
import { CoreConstants } from '@/core/constants';
import type { ModalOptions } from '@/core/ionic';
import { CoreConfig } from '@/core/services/config';
import { makeSingletonProxy } from '@/core/singletons';
import * as alerts from './dom-utils/alerts';
import * as downloadSize from './dom-utils/download-size';
import * as elements from './dom-utils/elements';
import * as errors from './dom-utils/errors';
import * as html from './dom-utils/html';
import * as loading from './dom-utils/loading';
import * as measures from './dom-utils/measures';
import * as modals from './dom-utils/modals';
import * as modes from './dom-utils/mode-classes';
import * as notices from './dom-utils/notices';
import * as popovers from './dom-utils/popovers';
import * as questions from './dom-utils/questions';
import { toSafeElement } from './dom-utils/safe-html';
import * as waits from './dom-utils/waits';

export { ToastDuration, VerticalPoint } from './dom-utils/constants';
export type { CoreFileSizeSum } from './dom-utils/download-size';

/**
 * Dialogs and other elements that are shown in front of a page, and functions for HTML and elements. They are in the
 * files of `dom-utils/`, while this object has the state that they share.
 */
@Injectable({ providedIn: 'root' })
export class CoreDomUtilsProvider extends joinParts(() => [
  alerts,
  questions,
  downloadSize,
  errors,
  loading,
  notices,
  modals,
  popovers,
  html,
  elements,
  measures,
  waits,
  modes,
]) {
  static readonly INSTANCE_ID_ATTR_NAME = 'core-instance-id';

  /** Whether error messages also show technical details. */
  debugDisplay = false;

  /** The open alerts, by their title and message. */
  readonly displayedAlerts = new Map<string, Promise<HTMLIonAlertElement>>();

  /** The open modals, by their component. */
  readonly displayedModals = new Map<ModalOptions['component'], Promise<HTMLIonModalElement>>();

  /** The loading dialogs that were not closed yet, in the order in which they were opened. */
  readonly activeLoadingModals: CoreIonLoadingElement[] = [];

  readonly toSafeElement = toSafeElement;

  constructor() {
    super();
    CoreConfig.get<number>(CoreConstants.SETTINGS_DEBUG_DISPLAY, 0).then(
      (value) => (this.debugDisplay = value !== 0),
      // if the setting can't be read, no details are shown
      () => undefined,
    );
  }

  setDebugDisplay(value: boolean): void {
    this.debugDisplay = value;
  }

  /** Whether the user wants to write with the formatting editor. */
  async isRichTextEditorEnabled(): Promise<boolean> {
    return !!(await CoreConfig.get<boolean | number>(CoreConstants.SETTINGS_RICH_TEXT_EDITOR, true));
  }
}

export const CoreDomUtils = makeSingletonProxy(CoreDomUtilsProvider);
