/*
 * Supplies the help texts of the library as plain data: an interface for the shape and one array
 * that holds the entries. Nothing here runs beyond building that array when the module loads, and
 * the picture type is erased at compile time. The bodies are Markdown and form a small web of
 * their own, since the first links to the second by its address. An id is therefore used in two
 * places: in the entry, and in the text that points to it.
 */
import type { PictureName } from '../../pictures/paintPicture'

export interface HelpDocument {
  /** In its address, `/p/{id}/`: apps find the document by it. */
  id: string
  /**
   * Stands apart from the body: the texts open with a paragraph or a second-level heading and
   * don't repeat the title, so whoever shows one has to print the title as well.
   */
  title: string
  summary: string
  /**
   * Need not be unique: "shapes-frost-6" also belongs to the article on error messages in
   * makingThings.ts.
   */
  picture: PictureName
  /**
   * Markdown in a template literal, so it begins and ends with a line break. A backtick inside
   * must be written with a backslash, as the search queries in the second entry are, or the
   * literal ends there. A dollar sign followed by an opening brace would be evaluated as code.
   */
  text: string
}

/**
 * The ids differ only in their last digit, 1 to 3. "Getting Started" links to the id ending in 2,
 * and the compiler doesn't check links inside a string, so a changed id must be changed there too.
 */
export const helpDocuments: HelpDocument[] = [
  {
    id: '7d0c3c1e-6f0a-4f5e-9b7e-2a1c5d8e4f01',
    title: 'Getting Started with Ombrel',
    summary:
      'Save anything, read it in peace, keep what matters. Five minutes, and you know your way around.',
    picture: 'leaves-moss-5',
    text: `
Welcome. This is a document like any other in your library, so you can try everything on it. Nothing here breaks.

## Save

Everything that you want to read later comes to one place. Press the plus sign and paste a link, upload a PDF or an EPUB, or send newsletters to your own import address, which you find in the settings.

## Read

Open a document and the page around it disappears. Tap the middle of the screen to bring the controls back. Choose "Appearance" in the document's menu to change the letters, their size and the space between the lines.

## Highlight

Press a word and draw the marks to the end of the passage. Try it with this sentence. A highlight can carry a note and tags, and all the highlights of a document wait for you in its notebook.

## Sort, a little

New things arrive in the inbox. Swipe a row far one way to keep it for later, far the other way to archive it. That is all the sorting you need. The archive isn't a bin: whatever is in it can be searched, down to the last word.

> A library isn't a list of duties. If something has waited for a year, it won't mind being archived.

## Next

- Read the [questions that people ask](/p/7d0c3c1e-6f0a-4f5e-9b7e-2a1c5d8e4f02/).
- Follow a blog: press the plus sign in the feed and choose "Subscribe to RSS feed".
- Listen: the headphones at the top right of a document read it to you.
`,
  },
  {
    id: '7d0c3c1e-6f0a-4f5e-9b7e-2a1c5d8e4f02',
    title: 'Ombrel: Questions and Answers',
    summary:
      'Where documents go, what works without a connection, and how to get everything out again.',
    picture: 'shapes-frost-6',
    text: `
## Where does my document go when I archive it?

Into the archive, for good. You find it there, in the search, and in every view that it fits. Only documents that you delete are thrown away, and those stay in the trash for a while.

## What works without a connection?

Reading, highlighting, tagging and moving documents. What you change is kept on the device and sent when there is a connection again. New documents and listening need one.

## What is the difference between the feed and the library?

The library holds what you chose. The feed holds what sources send you: blogs, newsletters, anything with a feed. Nothing in the feed wants to be finished. Move what you like into the library and let the rest go by.

## How do I search for exactly what I mean?

Views understand a small language. These are whole queries:

- \`type:article AND tag:cooking\`
- \`in:later AND words__lt:1000\`
- \`author:"Ingrid Solheim" OR author:"Tomasz Wren"\`

Save one as a view and it stays up to date by itself.

## Can I take my highlights with me?

Yes. Open a document's notebook and choose the export, or ask for everything at once in the settings.

## Something looks wrong in a document

Choose "Support and feedback" in its menu, then "Parsing issue". Pages are built in a million ways, and we mend them one by one.
`,
  },
  {
    id: '7d0c3c1e-6f0a-4f5e-9b7e-2a1c5d8e4f03',
    title: 'Discover Marlowick',
    summary: 'Each week our editors pick what the readers of Ombrel highlighted most.',
    picture: 'planet-plum-3',
    text: `
Marlowick is a weekly letter made out of reading. We look at which passages people marked during the week, without looking at who they are, and pick what deserves a larger audience.

## What is in it

- The most highlighted articles, with a passage from each
- One post, one PDF, one book and one video of the week
- Nothing that somebody paid for

## How to read it

Open [this week's picks](https://ombrel.example/discover), or choose *Discover new documents* when you add a document. Save what you like with one tap and leave the rest: there will be another one next week.
`,
  },
]
