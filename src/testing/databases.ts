import { TestBed } from '@angular/core/testing';
import { onTestFinished } from 'vitest';
import { SQL_ENGINE } from '@/device';
import { memorySqlEngine } from '@/device/sql/memory-engine';
import type { SqlEngine } from '@/device/sql/sql';

/** Gives the test new, empty databases. They use the real SQLite, but are in memory. Answers their engine. */
export async function useDatabases(): Promise<SqlEngine> {
  const engine = await memorySqlEngine();
  onTestFinished(() => engine.dispose());
  TestBed.overrideProvider(SQL_ENGINE, { useValue: engine });
  return engine;
}
