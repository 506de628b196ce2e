import { Component, NgModule } from '@angular/core';
import { type ComponentFixture, TestBed } from '@angular/core/testing';
import { beforeEach, expect, it, vi } from 'vitest';
import { useDemoSite } from '@/testing/demo-site';
import { CoreCompileProvider } from '../../services/compile';
import { CoreCompileHtmlComponent } from './compile-html';
import { CoreCompileHtmlComponentModule } from './compile-html.module';
import { loadCompiler } from '../../testing';

@Component({ selector: 'test-lamp', template: 'Lit', standalone: false })
class LampComponent {}
@NgModule({ declarations: [LampComponent], exports: [LampComponent] })
class LampModule {}

let fixture: ComponentFixture<CoreCompileHtmlComponent>, element: HTMLElement;

loadCompiler();

beforeEach(async () => {
  await useDemoSite();
  TestBed.configureTestingModule({ imports: [CoreCompileHtmlComponentModule] });
  fixture = TestBed.createComponent(CoreCompileHtmlComponent);
  fixture.autoDetectChanges();
  element = fixture.nativeElement as HTMLElement;
});

const show = (inputs: Partial<CoreCompileHtmlComponent>): void =>
  Object.entries(inputs).forEach(([name, value]) => fixture.componentRef.setInput(name, value));
const expectText = (text: string): Promise<void> =>
  vi.waitFor(() => {
    fixture.detectChanges();
    expect(element.textContent?.trim()).toBe(text);
  });

it("shows a template with data, a script and the app's services, and follows the data", async () => {
  const compiling = vi.fn();
  const created = vi.fn();
  const jsData: Record<string, unknown> = { name: 'Ada', count: 1 };
  fixture.componentInstance.compiling.subscribe(compiling);
  fixture.componentInstance.created.subscribe(created);
  show({
    text: '{{ greet() }} {{ count }} {{ started }}<test-lamp></test-lamp>',
    jsData,
    javascript:
      'this.greet = function() { return (this.CoreCompileProvider ? "Hi " : "") + this.name; }; this.count = 2; this.ngOnInit = () => this.started = "on";',
  });
  await expectText('Hi Ada 2 on');
  expect([compiling.mock.calls, created.mock.calls]).toEqual([
    [[true], [false]],
    [[fixture.componentInstance.component?.instance]],
  ]);

  jsData['name'] = 'Grace';
  await expectText('Hi Grace 2 on');
  // only what has changed counts: the script's own number stays
  show({ jsData: { name: 'Mei', count: 1 } });
  await expectText('Hi Mei 2 on');
  expect([
    fixture.componentInstance.callComponentFunction('greet'),
    fixture.componentInstance.callComponentFunction('canLeave'),
  ]).toEqual(['Hi Mei', undefined]);

  show({ extraImports: [LampModule] });
  await expectText('Hi Mei 2 onLit');
});

it('shows what a script changes after an "await" of the browser', async () => {
  show({
    text: '<i>{{ word }}</i>',
    // made from a text, as the build replaces the `await` of our own files
    javascript: 'this.word = "early"; this.write = async () => { await null; this.word = "late"; }',
  });
  await expectText('early');
  fixture.componentInstance.callComponentFunction('write');
  await vi.waitFor(() => expect(element.textContent).toContain('late'));
});

it('compiles a template once', async () => {
  const compile = vi.spyOn(TestBed.inject(CoreCompileProvider), 'createAndCompileComponent');
  show({ text: '<p>Once {{ value }}</p>', jsData: { value: 1 } });
  await expectText('Once 1');
  show({ text: '<p>Else</p>' });
  await expectText('Else');
  show({ text: '<p>Once {{ value }}</p>', jsData: { value: 2 }, forceCompile: true });
  await expectText('Once 2');
  expect(compile).toHaveBeenCalledTimes(2);
});

it('says so in place of a template that fails, and lets the page around go on', async () => {
  vi.spyOn(console, 'error').mockReturnValue();
  const notice = 'Template has some errors and cannot be displayed.';
  for (const text of ['<b *ngIf="', '{{ 1 | nothing }}', '{{ missing.member }}']) {
    show({ text });
    await expectText(notice);
    show({ text: 'Fine' });
    await expectText('Fine');
  }
});
