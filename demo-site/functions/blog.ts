import type { SiteFunctions } from '../function';

export const blog: SiteFunctions = {
};
