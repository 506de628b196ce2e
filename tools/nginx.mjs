import { existsSync } from 'node:fs';

/** Where Linux has nginx. */
export const NGINX = '/usr/sbin/nginx';

export const hasNginx = () => existsSync(NGINX);
