import type { SiteFunctions } from '../function';

export const competency: SiteFunctions = {
};
