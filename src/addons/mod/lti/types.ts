import type { CoreWSFile } from '@/core/services/file-helper';

/** An external tool in the answer of "mod_lti_get_ltis_by_courses". */
export interface AddonModLtiLti {
  id: number;
  coursemodule: number;
  course: number;
  name: string;
  intro?: string;
  introfiles?: CoreWSFile[];
  /** Whether the description is shown where the tool is launched. */
  showdescriptionlaunch?: boolean | number;
}

export interface AddonModLtiParam {
  name: string;
  value: string;
}

/** The answer of "mod_lti_get_tool_launch_data": what a tool has to be sent, and where to. */
export interface AddonModLtiLaunchData {
  endpoint: string;
  parameters: AddonModLtiParam[];
}
