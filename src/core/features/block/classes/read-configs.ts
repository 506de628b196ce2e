import { CoreTextUtils } from '@/core/services/text-utils';
import type { CoreBlockConfig, CoreBlockRecord } from '../types';

/** Converts the settings from JSON. Several components may get the same record, so this is done only once. */
export function readConfigs(block: CoreBlockRecord): void {
  if (!block.configs?.length || block.configsRecord) return;

  for (const config of block.configs) config.value = CoreTextUtils.parseJSON(String(config.value), config.value);
  block.configsRecord = Object.fromEntries(
    block.configs.map((config): [string, CoreBlockConfig] => [config.name, config]),
  );
}
