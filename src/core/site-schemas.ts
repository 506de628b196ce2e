import type { CoreSiteSchema } from '@/core/classes/database/schema';
import { FILEPOOL_SITE_SCHEMA } from '@/core/services/filepool/database';
import { PACKAGE_RESULTS_SCHEMA } from '@/core/services/package-results/schema';
import { SITE_SCHEMA } from '@/core/services/sites/schema';
import { STORAGE_SCHEMA } from '@/core/services/storage/schema';
import { SYNC_SITE_SCHEMA } from '@/core/services/sync/schema';

/** The tables that the core itself keeps for each site. */
export const CORE_SCHEMAS: CoreSiteSchema[] = [
  FILEPOOL_SITE_SCHEMA,
  SITE_SCHEMA,
  SYNC_SITE_SCHEMA,
  STORAGE_SCHEMA,
  PACKAGE_RESULTS_SCHEMA,
];
