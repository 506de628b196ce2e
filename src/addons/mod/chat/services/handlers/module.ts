/*
 * Describes the chat activity to the course pages: its names, the page that opens it and the
 * features it supports. The values are plain fields for the course code to read, and the component
 * that shows a chat is handed out by a method on request. The exported proxy stands for the root
 * instance.
 */
import { Injectable, type Type } from '@angular/core';
import { CoreConstants, ModPurpose } from '@/core/constants';
import { CoreModuleHandlerBase } from '@/core/features/course/classes/module-base-handler';
import type { CoreCourseModuleHandler } from '@/core/features/course/services/course-module-delegate';
import { makeSingletonProxy } from '@/core/singletons';
import { ADDON_MOD_CHAT_PAGE_NAME } from '../../constants';

/** Shows chats among the activities of a course. */
@Injectable({ providedIn: 'root' })
export class AddonModChatModuleHandlerService extends CoreModuleHandlerBase implements CoreCourseModuleHandler {
  static readonly PAGE_NAME = ADDON_MOD_CHAT_PAGE_NAME;

  name = 'AddonModChat';
  modName = 'chat';
  override pageName = ADDON_MOD_CHAT_PAGE_NAME;
  supportedFeatures = {
    [CoreConstants.FEATURE_GROUPS]: true,
    [CoreConstants.FEATURE_GROUPINGS]: true,
    [CoreConstants.FEATURE_MOD_INTRO]: true,
    [CoreConstants.FEATURE_COMPLETION_TRACKS_VIEWS]: true,
    [CoreConstants.FEATURE_GRADE_HAS_GRADE]: false,
    [CoreConstants.FEATURE_GRADE_OUTCOMES]: true,
    [CoreConstants.FEATURE_BACKUP_KESTRO2]: true,
    [CoreConstants.FEATURE_SHOW_DESCRIPTION]: true,
    [CoreConstants.FEATURE_MOD_PURPOSE]: ModPurpose.MOD_PURPOSE_COMMUNICATION,
  };

  /**
   * The import runs when this is called, so the code of the chat components need not be loaded
   * along with this handler.
   */
  async getMainComponent(): Promise<Type<unknown>> {
    return (await import('../../components/components.module')).AddonModChatIndexComponent;
  }
}

export const AddonModChatModuleHandler = makeSingletonProxy(AddonModChatModuleHandlerService);
