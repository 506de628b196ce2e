import { TestBed } from '@angular/core/testing';
import { onTestFinished } from 'vitest';
import { SQL_ENGINE } from '@/device';
import { memorySqlEngine } from '@/device/sql/memory-engine';

/** Gives the test new, empty databases. They use the real SQLite, but are in memory. */
export async function useDatabases(): Promise<void> {
  const engine = await memorySqlEngine();
  onTestFinished(() => engine.dispose());
  TestBed.overrideProvider(SQL_ENGINE, { useValue: engine });
}
