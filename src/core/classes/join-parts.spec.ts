/*
 * Builds joined services inside an injection context and checks how names resolve: parts supply
 * methods, the class's own `toString` wins, and a name shared by two parts throws on creation.
 */
import { Injectable, type Type } from '@angular/core';
import { TestBed } from '@angular/core/testing';
import { expect, it } from 'vitest';
import { joinParts } from './join-parts';

@Injectable({ providedIn: 'root' })
class Reader {
  private readonly text = 'A';
  read(): string {
    return this.text;
  }
}

@Injectable({ providedIn: 'root' })
class Writer {
  write(text: string): string {
    return this.read(text);
  }
  /**
   * `private` is gone at run time, so this still collides with the `read` of `Reader`.
   */
  private read(text: string): string {
    return text;
  }
}

const create = <T>(service: Type<T>): T => TestBed.runInInjectionContext(() => new service());

it('has the methods of its parts, but its own come first', () => {
  class Book extends joinParts(() => [Reader, { close: () => 'closed' }]) {
    override toString(): string {
      return this.read();
    }
  }
  // Destructuring drops `this`; `read` reaches `text` because it was bound to its service.
  const { read, close } = create(Book);
  expect([read(), close(), String(create(Book))]).toEqual(['A', 'closed', 'A']);
});

it('lets no part hide a method of another one', () => {
  expect(() => create(joinParts(() => [Reader, Writer]))).toThrow('Two parts have a method "read"');
});
