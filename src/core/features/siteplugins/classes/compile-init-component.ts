import { Directive } from '@angular/core';
import type { CoreCompiledTemplate } from '@/core/features/compile/components/compile-html/compiled-template';
import { CoreUtils } from '@/core/services/utils';
import { CoreSitePlugins } from '../services/siteplugins';
import type { CoreSitePluginsHandlerData } from '../types';

/** Template of the components below. */
export const COMPILE_INIT_TEMPLATE =
  '<core-compile-html [text]="content" [jsData]="jsData" [source]="source" (created)="componentCreated($event)"></core-compile-html>';

/**
 * Base of what shows a template that a plugin has answered when the user logged in. A component puts its inputs into
 * `jsData`, and calls `getHandlerData` with the name of its handler.
 */
@Directive()
export abstract class CoreSitePluginsCompileInitComponent {
  content = '';
  /** What the template is given. */
  jsData: Record<string, unknown> = {};
  /** What the template is called in the console. */
  source?: string;
  protected handlerSchema?: CoreSitePluginsHandlerData;

  /** Takes template and data from a handler. Without one, nothing is shown. */
  getHandlerData(name: string): void {
    const handler = CoreSitePlugins.getSitePluginHandler(name);
    this.handlerSchema = handler?.handlerSchema;
    this.source = handler && `${handler.plugin.component}/${handler.handlerSchema.method}`;
    const { methodTemplates, methodOtherdata, methodJSResult } = this.handlerSchema ?? {};
    if (methodTemplates?.length) {
      this.content = methodTemplates[0].html;
      this.jsData['CONTENT_TEMPLATES'] = CoreUtils.objectToKeyValueMap(methodTemplates, 'id', 'html');
    }
    if (methodOtherdata) this.jsData['CONTENT_OTHERDATA'] = methodOtherdata;
    if (methodJSResult) this.jsData['CONTENT_JS_RESULT'] = methodJSResult;
  }

  /** Lets the plugin's script prepare the component of its template. */
  componentCreated(instance?: CoreCompiledTemplate): void {
    const init = this.handlerSchema?.methodJSResult?.['componentInit'];
    if (instance && typeof init === 'function') init.call(instance);
  }
}
