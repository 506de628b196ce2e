import type { SiteFunctions } from '../function';

export const data: SiteFunctions = {
};
