/** Templates as teachers wrote them long ago, for wide screens: cards with a picture. */
export const BRIDGES = {
  comments: true,
  assessed: 1,
  scale: 5,
  csstemplate:
    '.card { border: 1px solid #c9cde0; border-radius: 12px; padding: 12px; margin-bottom: 16px } .card h3 { margin: 8px 0 4px }',
  listtemplate: `<div class="card [[Made of]]" style="width: 640px">
    [[Picture]]
    <h3>[[Name]]</h3>
    <p>[[City]], [[Year]] · [[Made of]]</p>
    <p>##edit## ##delete## ##more## ##comments##</p>
  </div>`,
  singletemplate: `<div class="card" style="width: 640px">
    [[Picture]]
    <h3>[[Name]]</h3>
    <p>Seen in [[City]] by ##user## on ##timeadded##.</p>
    <table width="600"><tbody>
      <tr><td><strong>Built</strong></td><td>[[Year]]</td></tr>
      <tr><td><strong>Made of</strong></td><td>[[Made of]]</td></tr>
      <tr><td><strong>Where</strong></td><td>[[Where]]</td></tr>
    </tbody></table>
    <p>[[Story]]</p>
    <p>##tags##</p>
    <p>##actionsmenu##</p>
  </div>`,
};

/** The whole list is one table. The header has its opening tag and the footer its closing one. */
export const WORDS = {
  listtemplateheader: '<table class="words"><thead><tr><th>Word</th><th>Meaning</th></tr></thead><tbody>',
  listtemplate: '<tr><td>[[Word]]</td><td>[[Meaning]] ##more##</td></tr>',
  listtemplatefooter: '</tbody></table>',
};

/** Texts that look like program code but are none, to check that the app shows them unchanged. */
export const FORMULAS = {
  listtemplate: `<p><strong>[[Q & A]]</strong> {{ 1 + 1 }} is no sum here. Write to maths@demo.example.</p>
    <p>\\frac{1}{2} [[Price < 10]] @if (true) { [[price (eur)]] } <a href="##moreurl##" onclick="alert(1)" (click)="alert(2)">##more##</a></p>
    <p>##otherfields##</p><p>##actionsmenu##</p>`,
};
