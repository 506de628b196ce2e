import { TestBed } from '@angular/core/testing';
import { onTestFinished } from 'vitest';
import { SQL_ENGINE } from '@/device';
import { memorySqlEngine } from '@/device/sql/memory-engine';

/** Gives the test empty databases of its own, with the real SQL engine. */
export async function useDatabases(): Promise<void> {
  const engine = await memorySqlEngine();
  onTestFinished(() => engine.dispose());
  TestBed.overrideProvider(SQL_ENGINE, { useValue: engine });
}
