import type { SiteFunctions } from '../function';

export const scorm: SiteFunctions = {
};
