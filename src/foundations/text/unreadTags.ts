/** Elements whose content is no part of the text: `rt` and `rp` hold the small readings above characters. */
export const UNREAD_TAGS = ['script', 'style', 'template', 'rt', 'rp']
