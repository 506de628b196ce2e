import { Injectable } from '@angular/core';
import type { CoreIonLoadingElement } from '@/core/classes/ion-loading';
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
export type { CoreModalOptions } from './dom-utils/modals';
export type { CoreToastOptions } from './dom-utils/notices';
export type { CorePopoverOptions } from './dom-utils/popovers';
export type { CorePromptButton, CorePromptButtonTexts } from './dom-utils/questions';

/**
 * Dialogs and other elements that are shown in front of a page, and functions for HTML and elements. They are in the
 * files of `dom-utils/`, while this object has the state that they share.
 */
@Injectable({ providedIn: 'root' })
export class CoreDomUtilsProvider {
  static readonly INSTANCE_ID_ATTR_NAME = 'core-instance-id';

  /** Whether error messages also show technical details. */
  debugDisplay = false;

  /** The open alerts, by their title and message. */
  readonly displayedAlerts = new Map<string, Promise<HTMLIonAlertElement>>();

  /** The open modals, by their component. */
  readonly displayedModals = new Map<ModalOptions['component'], Promise<HTMLIonModalElement>>();

  /** The loading dialogs that were not closed yet, in the order in which they were opened. */
  readonly activeLoadingModals: CoreIonLoadingElement[] = [];

  // Alerts.
  readonly showAlertWithOptions = alerts.showAlertWithOptions;
  readonly isAlertDisplayed = alerts.isAlertDisplayed;
  readonly showAlert = alerts.showAlert;
  readonly showAlertTranslated = alerts.showAlertTranslated;

  // Questions.
  readonly showConfirm = questions.showConfirm;
  readonly showDeleteConfirm = questions.showDeleteConfirm;
  readonly showPrompt = questions.showPrompt;
  readonly showTextareaPrompt = questions.showTextareaPrompt;
  readonly confirmDownloadSize = downloadSize.confirmDownloadSize;

  // Errors.
  readonly showErrorModal = errors.showErrorModal;
  readonly showErrorModalDefault = errors.showErrorModalDefault;
  readonly showErrorModalFirstWarning = errors.showErrorModalFirstWarning;
  readonly getErrorMessage = errors.getErrorMessage;
  readonly isNetworkError = errors.isNetworkError;
  readonly isSiteUnavailableError = errors.isSiteUnavailableError;
  readonly isCanceledError = errors.isCanceledError;
  readonly isSilentError = errors.isSilentError;

  // Loading dialogs, toasts and notices.
  readonly showModalLoading = loading.showModalLoading;
  readonly startModalLoading = loading.startModalLoading;
  readonly showOperationModals = loading.showOperationModals;
  readonly showToast = notices.showToast;
  readonly showToastWithOptions = notices.showToastWithOptions;
  readonly showDownloadAppNoticeModal = notices.showDownloadAppNoticeModal;

  // Modals and popovers.
  readonly openModal = modals.openModal;
  readonly openSideModal = modals.openSideModal;
  readonly promptPassword = modals.promptPassword;
  readonly viewImage = modals.viewImage;
  readonly openPopover = popovers.openPopover;

  // HTML.
  readonly convertToElement = html.convertToElement;
  readonly toSafeElement = toSafeElement;
  readonly toDom = html.toDom;
  readonly fixHtml = html.fixHtml;
  readonly getContentsOfElement = html.getContentsOfElement;
  readonly getHTMLElementAttribute = html.getHTMLElementAttribute;
  readonly removeElement = html.removeElement;
  readonly removeElementFromHtml = html.removeElementFromHtml;
  readonly replaceClassesInElement = html.replaceClassesInElement;
  readonly extractUrlsFromCSS = html.extractUrlsFromCSS;
  readonly restoreSourcesInHtml = html.restoreSourcesInHtml;
  readonly createChangesFromKeyValueDiff = html.createChangesFromKeyValueDiff;
  readonly formatPixelsSize = html.formatPixelsSize;

  // Elements.
  readonly closest = elements.closest;
  readonly moveChildren = elements.moveChildren;
  readonly wrapElement = elements.wrapElement;
  readonly scrollToElement = elements.scrollToElement;
  readonly scrollToElementBySelector = elements.scrollToElementBySelector;
  readonly scrollToInputError = elements.scrollToInputError;
  readonly treatAnchors = elements.treatAnchors;
  readonly handleBootstrapTooltips = elements.handleBootstrapTooltips;
  readonly getInstanceByElement = elements.getInstanceByElement;
  readonly storeInstanceByElement = elements.storeInstanceByElement;
  readonly removeInstanceByElement = elements.removeInstanceByElement;
  readonly removeInstanceById = elements.removeInstanceById;

  // Positions and sizes of elements.
  readonly getElementWidth = measures.getElementWidth;
  readonly getElementHeight = measures.getElementHeight;
  readonly getImageSize = measures.getImageSize;
  readonly getComputedStyleMeasure = measures.getComputedStyleMeasure;
  readonly getElementXY = measures.getElementXY;
  readonly isElementOutsideOfScreen = measures.isElementOutsideOfScreen;
  readonly getContentHeight = measures.getContentHeight;
  readonly getScrollHeight = measures.getScrollHeight;
  readonly getScrollTop = measures.getScrollTop;

  // Waiting for elements.
  readonly supportsInputKeyboard = waits.supportsInputKeyboard;
  readonly focusElement = waits.focusElement;
  readonly waitElementToExist = waits.waitElementToExist;
  readonly waitForImages = waits.waitForImages;
  readonly waitForResizeDone = waits.waitForResizeDone;

  // Modes of the whole document, such as "dark".
  readonly hasModeClass = modes.hasModeClass;
  readonly getModeClasses = modes.getModeClasses;
  readonly toggleModeClass = modes.toggleModeClass;

  constructor() {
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
