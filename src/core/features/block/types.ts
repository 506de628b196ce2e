import type { Type } from '@angular/core';
import type { CoreDelegateHandler } from '@/core/classes/delegate';
import type { CoreNavigationParams, CoreSiteNavigationOptions } from '@/core/services/navigator';

/** A small panel that a site places on some of its pages. Those that the app makes up have a name only. */
export interface CoreBlockRecord {
  /** Type of the block, such as "html". */
  name: string;
  visible?: boolean;
  instanceid?: number;
  region?: string;
  /** How the site itself would show it, as HTML. */
  contents?: { title?: string; content?: string; footer?: string };
  configs?: CoreBlockConfig[];
  /** The settings by their names. */
  configsRecord?: Record<string, CoreBlockConfig | undefined>;
}

export interface CoreBlockConfig {
  name: string;
  /** JSON text; in the block's `configsRecord` what that says. */
  value: unknown;
}

/** How to show a block. */
export interface CoreBlockDisplayData {
  /** A key, or a text of the site. */
  title: string;
  class: string;
  component: Type<unknown>;
  /** Path of the page that its title opens. */
  link?: string;
  linkParams?: CoreNavigationParams;
  navOptions?: CoreSiteNavigationOptions;
  /** More inputs of the component. They count more than all others. */
  componentData?: Record<string, unknown>;
}

/** Shows the blocks of one type. */
export interface CoreBlockHandler extends CoreDelegateHandler {
  blockName: string;

  /**
   * How to show a block on a page. Nothing when it makes no sense there.
   *
   * @param contextLevel "course" on pages of a course, "user" on those of the user.
   * @param instanceId Id of that course or user.
   */
  getDisplayData(
    block: CoreBlockRecord, contextLevel: string, instanceId: number,
  ): CoreBlockDisplayData | undefined | Promise<CoreBlockDisplayData | undefined>;
}
