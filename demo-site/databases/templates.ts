/** What a teacher has written for a wide screen, long ago: cards with a picture. */
export const BRIDGES = {
  comments: true, assessed: 1, scale: 5,
  csstemplate: '.card { border: 1px solid #c9cde0; border-radius: 12px; padding: 12px; margin-bottom: 16px } .card h3 { margin: 8px 0 4px }',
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

/** One table for the whole list, opened in the header and closed in the footer. */
export const WORDS = {
  listtemplateheader: '<table class="words"><thead><tr><th>Word</th><th>Meaning</th></tr></thead><tbody>',
  listtemplate: '<tr><td>[[Word]]</td><td>[[Meaning]] ##more##</td></tr>',
  listtemplatefooter: '</tbody></table>',
};

/** Looks like code in several languages, and is none. */
export const FORMULAS = {
  listtemplate: `<p><strong>[[Q & A]]</strong> {{ 1 + 1 }} is no sum here. Write to maths@demo.example.</p>
    <p>\\frac{1}{2} [[Price < 10]] @if (true) { [[price (eur)]] } <a href="##moreurl##" onclick="alert(1)" (click)="alert(2)">##more##</a></p>
    <p>##otherfields##</p><p>##actionsmenu##</p>`,
};
