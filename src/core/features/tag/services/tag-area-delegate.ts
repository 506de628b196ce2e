import { Injectable, type Type } from '@angular/core';
import { CoreDelegate, type CoreDelegateHandler } from '@/core/classes/delegate';
import { makeSingletonProxy } from '@/core/singletons';

/** Shows the tagged items of one kind. */
export interface CoreTagAreaHandler extends CoreDelegateHandler {
  /** The component and the type of the items, such as "mod_forum/forum_posts". */
  type: string;
  /** Reads the items out of the HTML that the site sends. */
  parseContent(content: string): unknown[] | Promise<unknown[]>;
  /** The component that shows the items. It gets them as its input `items`. */
  getComponent(): Type<unknown> | Promise<Type<unknown>>;
}

/** Features register here how their tagged items are shown. */
@Injectable({ providedIn: 'root' })
export class CoreTagAreaDelegateService extends CoreDelegate<CoreTagAreaHandler> {
  protected override handlerNameProperty = 'type';

  constructor() {
    super('CoreTagAreaDelegate');
  }

  /** Key of the name of an area. */
  getDisplayNameKey(component: string, itemType: string): string {
    return `${component.startsWith('mod_') ? `addon.${component}` : 'core.tag'}.tagarea_${itemType}`;
  }

  /** Reads the items of an area. Answers nothing when the app can't show them. */
  async parseContent(component: string, itemType: string, content: string): Promise<unknown[] | undefined> {
    try {
      return await this.executeFunctionOnEnabled<unknown[] | Promise<unknown[]>>(
        typeOf(component, itemType),
        'parseContent',
        [content],
      );
    } catch (error) {
      // the other areas are still shown
      this.logger.error(`Error reading the items of ${component}/${itemType}`, error);
      return undefined;
    }
  }

  async getComponent(component: string, itemType: string): Promise<Type<unknown> | undefined> {
    return this.executeFunctionOnEnabled<Type<unknown> | Promise<Type<unknown>>>(
      typeOf(component, itemType),
      'getComponent',
    );
  }
}

export const CoreTagAreaDelegate = makeSingletonProxy(CoreTagAreaDelegateService);

function typeOf(component: string, itemType: string): string {
  return `${component}/${itemType}`;
}
