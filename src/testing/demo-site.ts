import { TestBed } from '@angular/core/testing';
import { onTestFinished } from 'vitest';
import { DemoSite } from '../../demo-site/site';
import { SQL_ENGINE } from '@/device';
import { memorySqlEngine } from '@/device/sql/memory-engine';

/** Gives the test a site and databases of its own. */
export async function useDemoSite(): Promise<DemoSite> {
  const site = new DemoSite(), engine = await memorySqlEngine();
  onTestFinished(() => engine.dispose());
  TestBed.overrideProvider(SQL_ENGINE, { useValue: engine });
  return site;
}
