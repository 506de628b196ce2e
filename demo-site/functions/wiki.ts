import type { SiteFunctions } from '../function';

export const wiki: SiteFunctions = {
};
