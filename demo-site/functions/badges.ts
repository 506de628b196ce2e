import type { SiteFunctions } from '../function';

export const badges: SiteFunctions = {
};
