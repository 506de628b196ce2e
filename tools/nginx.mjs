import { existsSync } from 'node:fs';

/** Path of nginx on Linux. */
export const NGINX = '/usr/sbin/nginx';

export const hasNginx = () => existsSync(NGINX);
