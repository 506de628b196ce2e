import { Directive, ViewChild, type OnInit, type ElementRef } from '@angular/core';
import { TestBed } from '@angular/core/testing';
import { expect, it } from 'vitest';
import { CoreCompile } from './compile';

@Directive()
abstract class Base implements OnInit {
  @ViewChild('box') box?: ElementRef<HTMLElement>;
  started = 0;
  ngOnInit(): void { this.started++; }
}
it('compiles a template of a site, again after a failure', async () => {
  await expect(CoreCompile.createAndCompileComponent('<b *ngIf="', class extends Base {})).rejects.toThrow();
  const good = class extends Base { items = ['a', 'b']; text = ''; };
  const factory = await CoreCompile.createAndCompileComponent(
    '<div #box><ion-item *ngFor="let i of items">{{ i | uppercase }}</ion-item><ion-input [(ngModel)]="text"></ion-input>{{ "k" | translate }}<core-spacer></core-spacer></div>', good);
  const fixture = TestBed.createComponent(factory.componentType);
  fixture.detectChanges();
  await fixture.whenStable();
  expect(fixture.nativeElement.textContent).toContain('AB');
  expect(fixture.componentInstance.started).toBe(1);
  expect(fixture.componentInstance.box?.nativeElement.tagName).toBe('DIV');
});
