/*
 * Links longer texts to their component, and wraps an entry as HTML in the JSON that the site
 * expects.
 */
import { Injectable, type Type } from '@angular/core';
import { CoreUserProfileFieldBaseHandler } from '@/core/features/user/classes/base-profilefield-handler';
import { CoreTextFormat, CoreTextUtils } from '@/core/services/text-utils';
import { makeSingletonProxy } from '@/core/singletons';

@Injectable({ providedIn: 'root' })
export class AddonUserProfileFieldTextareaHandlerService extends CoreUserProfileFieldBaseHandler {
  readonly name = 'AddonUserProfileFieldTextarea';
  readonly type = 'textarea';

  async getComponent(): Promise<Type<unknown>> {
    // Not from the components module that the other types share, so that those do without the
    // editor.
    return (await import('../../component/textarea')).AddonUserProfileFieldTextareaComponent;
  }

  /**
   * 'One\nTwo' gives '{"text":"<p>One<br>Two</p>","format":1}'. An empty entry gives undefined and
   * isn't sent.
   */
  protected getSiteValue(entry: string | null): string | undefined {
    return entry
      ? JSON.stringify({ text: CoreTextUtils.formatHtmlLines(entry), format: CoreTextFormat.FORMAT_HTML })
      : undefined;
  }
}

export const AddonUserProfileFieldTextareaHandler = makeSingletonProxy(AddonUserProfileFieldTextareaHandlerService);
