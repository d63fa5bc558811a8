/*
 * Provides three articles that aren't in English, each a constant of its own with a language tag
 * beside the same kind of Markdown body that the English articles have. The tag is what tells a
 * program how to treat the words, since nothing else in the object names the language. Between
 * them they cover a plain tag, a tag with a region, and a script that runs from right to left.
 */
import type { SampleArticle } from '../sampleArticle'

/**
 * The slug stays within ASCII by writing "ä" as "ae", while title and text keep their umlauts.
 * Quotations open with » and close with «, the reverse of the Arabic article, so code that looks
 * for quoted speech can't rely on one direction.
 */
export const german: SampleArticle = {
  title: 'Das Archiv der verschwundenen Geräusche',
  author: 'Jonas Wittenberg',
  site: 'gleisdreieck',
  slug: 'archiv-der-geraeusche',
  published: '2025-05-14',
  picture: 'city-dusk-7',
  language: 'de',
  summary:
    'In einem Keller in Leipzig sammelt eine frühere Tontechnikerin, was niemand mehr hört: Wählscheiben, Kohlenrutschen, das Klacken der Fallblattanzeiger.',
  text: `
Das Telefon steht auf einem Samtkissen, als wäre es krank. Renate Kosch dreht die Neun, lässt los, und die Scheibe schnurrt zurück. »Zwei Komma eins Sekunden«, sagt sie. »So lange musste man früher warten, bevor man es sich anders überlegen konnte.«

Seit 1994 nimmt sie Geräusche auf, die im Begriff sind zu verschwinden. Es sind inzwischen mehr als viertausend, ordentlich in Schubladen, jede mit Datum, Ort und einer Bemerkung. Bei der Kohlenrutsche in der Kochstraße steht: *Hund bellt mit, bitte nicht herausschneiden.*

## Was man nicht vermisst, bis man es hört

Besucher kommen meist mit einem bestimmten Wunsch. Eine Frau wollte den Fallblattanzeiger des alten Hauptbahnhofs hören, dieses Rauschen, als flöge ein Schwarm Spielkarten auf. Sie hat dabei geweint und sich dann entschuldigt. »Ich bin da nie gern gewesen«, sagte sie.

> Geräusche sind das Einzige, was man nicht aufheben kann, ohne es zu benutzen.

## Und heute?

Kosch sammelt weiter, auch das Neue. Den Anfahrton der Straßenbahnen, den es in fünf Jahren nicht mehr geben wird. Das Piepen der Kassen. Neulich hat sie eine Stunde lang ein Großraumbüro aufgenommen. »Fast nichts drauf«, sagt sie zufrieden. »Das wird einmal sehr wertvoll.«
`,
}

/**
 * The tag carries a region, so a comparison with plain "pt" fails unless the part before the
 * hyphen is taken first. The twelve minutes come back in several paragraphs and carry the ending:
 * the clock is slow, so the bus that leaves at seven by the clock leaves at 7:12.
 */
export const portuguese: SampleArticle = {
  title: 'A cidade que anda devagar',
  author: 'Beatriz Moura',
  site: 'esquina',
  slug: 'a-cidade-que-anda-devagar',
  published: '2025-02-27',
  picture: 'hills-ember-5',
  language: 'pt-BR',
  summary:
    'Numa cidade pequena de Minas, o último relógio da praça está atrasado, e ninguém quer consertá-lo.',
  text: `
O relógio da matriz de São Brás do Vale atrasa doze minutos desde 1987. O prefeito já trouxe três relojoeiros. Os três foram embora com café, bolo e nenhuma encomenda.

A questão é que a cidade se acostumou. O ônibus das sete sai às sete do relógio. A escola toca o sinal pelo relógio. Quem marca pelo celular chega cedo e espera na sombra, que é também um jeito de chegar.

## Doze minutos

Dona Alzira, que vende queijo na esquina, explica com paciência: "Esses doze minutos são nossos. O resto do dia é dos outros."

Não é preguiça, e não é teimosia. É uma espécie de troco. A cidade dá ao mundo a hora certa quando o mundo precisa, no banco e no hospital, e guarda a outra para a praça.

> Quem tem pressa dá a volta. Quem não tem atravessa.

No dia em que fui embora, o ônibus saiu pontualmente, com doze minutos de atraso, e eu cheguei a tempo.
`,
}

/**
 * No field gives the direction of the writing, so it has to be derived from the tag "ar" or from
 * the letters. The Markdown signs still come first in each line of the string, even where an
 * editor draws them at the right. The slug is in English, so it can't be derived from the title.
 */
export const arabic: SampleArticle = {
  title: 'مقهى الكتب المستعملة',
  author: 'ليلى حدّاد',
  site: 'maqha',
  slug: 'used-books-cafe',
  published: '2025-04-03',
  picture: 'shapes-dusk-4',
  language: 'ar',
  summary:
    'في زقاق قديم مقهى صغير لا يبيع الكتب، بل يعيرها لمن يعد بأن يكتب جملة واحدة على صفحتها الأخيرة.',
  text: `
في آخر الزقاق مقهى صغير له ثلاث طاولات وجدار كامل من الكتب. لا ثمن للكتب هنا. تأخذ كتابًا، وتقرؤه، ثم تعيده بعد أن تكتب جملة واحدة على صفحته الأخيرة.

## جملة واحدة فقط

يقول صاحب المقهى، العم سليم، إن القاعدة بسيطة: «لا أريد رأيك في الكتاب. أريد أن أعرف أين كنت حين قرأته.»

وهكذا امتلأت الصفحات الأخيرة بحياة الناس. كتب أحدهم: *في القطار إلى البحر، وكان المطر خفيفًا.* وكتبت امرأة: *في غرفة الانتظار، وقد جاء الخبر طيبًا.*

> الكتاب الذي قرأه كثيرون لا يصير قديمًا، بل يصير مأهولًا.

سألت العم سليم إن كان يخاف أن تضيع الكتب. ابتسم وأشار إلى الجدار. كان فيه، حين افتتح المقهى، مئتا كتاب. وفيه اليوم ألف وثلاثمئة.
`,
}
