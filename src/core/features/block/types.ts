import type { Type } from '@angular/core';
import type { CoreDelegateHandler } from '@/core/classes/delegate';
import type { CoreNavigationParams, CoreSiteNavigationOptions } from '@/core/services/navigator';

/**
 * A block that the site shows beside the content of some pages. Blocks that the app creates itself only have a name.
 */
export interface CoreBlockRecord {
  /** Type of the block, such as "html". */
  name: string;
  visible?: boolean;
  instanceid?: number;
  region?: string;
  /** The block as the site shows it, in HTML. */
  contents?: { title?: string; content?: string; footer?: string };
  configs?: CoreBlockConfig[];
  /** The settings by their names. */
  configsRecord?: Record<string, CoreBlockConfig | undefined>;
}

export interface CoreBlockConfig {
  name: string;
  /** JSON from the site; once a component has got the block, the parsed value. */
  value: unknown;
}

/** How to show a block. */
export interface CoreBlockDisplayData {
  /** The key of a text, or a text of the site. */
  title: string;
  class: string;
  component: Type<unknown>;
  /** Path of the page that its title opens. */
  link?: string;
  linkParams?: CoreNavigationParams;
  navOptions?: CoreSiteNavigationOptions;
  /** Values for further inputs of the component. They replace all other values. */
  componentData?: Record<string, unknown>;
}

/** Shows the blocks of one type. */
export interface CoreBlockHandler extends CoreDelegateHandler {
  blockName: string;

  /**
   * The data with which a block is shown on a page. Answers nothing when the block isn't useful there.
   *
   * @param contextLevel "course" on pages of a course, "user" on those of the user.
   * @param instanceId Id of that course or user.
   */
  getDisplayData(
    block: CoreBlockRecord,
    contextLevel: string,
    instanceId: number,
  ): CoreBlockDisplayData | undefined | Promise<CoreBlockDisplayData | undefined>;
}
