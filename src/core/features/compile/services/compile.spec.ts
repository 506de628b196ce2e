import { Directive, ViewChild, type OnInit, type ElementRef } from '@angular/core';
import { TestBed } from '@angular/core/testing';
import { expect, it, vi } from 'vitest';
import { CoreCompile } from './compile';
import { loadCompiler } from '../testing';

loadCompiler();

@Directive()
abstract class Base implements OnInit {
  @ViewChild('box') box?: ElementRef<HTMLElement>;
  started = 0;
  ngOnInit(): void {
    this.started++;
  }
}

it('compiles a template of a site, again after a failure', async () => {
  const log = vi.spyOn(console, 'error').mockReturnValue();
  const broken = '<b *ngIf="';
  await expect(CoreCompile.createAndCompileComponent(broken, class extends Base {})).rejects.toThrow(
    'Template has some errors and cannot be displayed.',
  );
  expect(log.mock.calls[0]).toEqual(['CoreCompileProvider: Error compiling template', broken]);

  const good = class extends Base {
    items = ['a', 'b'];
    text = '';
  };
  const factory = await CoreCompile.createAndCompileComponent(
    '<div #box><ion-item *ngFor="let i of items">{{ i | uppercase }}</ion-item><ion-input [(ngModel)]="text"></ion-input>{{ "k" | translate }}' +
      '<core-spacer></core-spacer><core-search-box></core-search-box><no-such-thing [a]="1"></no-such-thing></div>',
    good,
  );
  const fixture = TestBed.createComponent(factory.componentType);
  const element = fixture.nativeElement as HTMLElement;
  fixture.detectChanges();
  await fixture.whenStable();
  expect(element.textContent).toContain('AB');
  expect(element.querySelector('core-search-box input, core-search-box ion-input')).not.toBeNull();
  expect(fixture.componentInstance.started).toBe(1);
  expect(fixture.componentInstance.box?.nativeElement.tagName).toBe('DIV');
});

it('runs scripts with their context as "this", and out of reach of our variables', async () => {
  const log = vi.spyOn(console, 'error').mockReturnValue();
  const run = (script: string): unknown => CoreCompile.executeJavascript({ seven: 7 }, script);
  expect(['var a = this.seven; a + 1', 'if (this.seven) { "yes" }', 'typeof context', 'typeof seven'].map(run)).toEqual(
    [8, 'yes', 'undefined', 'undefined'],
  );
  expect(log).not.toHaveBeenCalled();
  expect(run('seven')).toBeUndefined();
  expect(String(log.mock.calls[0])).toContain('Error evaluating javascript');
});

it.each([
  ['this.a = 1;\nthis.b = = 2;', 'at mod_x/view.js:2'],
  ['};\nwindow.hasRun = true;\n{', 'at mod_x/view.js:1'],
  ['var a = 1;\nJSON.parse("{a")', undefined],
])('tells the line of a syntax error, and runs nothing for it: %j', async (script, place) => {
  const log = vi.spyOn(console, 'error').mockReturnValue();
  CoreCompile.executeJavascript({}, script, 'mod_x/view');
  await new Promise((resolve) => setTimeout(resolve));
  expect(/at mod_x.*:\d+/.exec(log.mock.calls.map(String).join())?.[0]).toBe(place);
  expect(window).not.toHaveProperty('hasRun');
});

it('creates components for others to place', async () => {
  const { location, instance } = await CoreCompile.instantiateDynamicComponent(
    '<b>{{ started }}</b>',
    class extends Base {},
  );
  expect([(location as ElementRef<HTMLElement>).nativeElement.querySelector('b'), instance.started]).toEqual([
    expect.any(HTMLElement),
    0,
  ]);
});
