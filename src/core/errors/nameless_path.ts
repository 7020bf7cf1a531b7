const personal =
  /\/(i|u|invites|invitation|profiles|users)\/(?!(?:me|joined|renew|search)(?![\w%.-]))[^\s/?#"'()]+/g

/** A text without the invitation codes and usernames that the paths in it name. */
export const withoutNames = (text: string) => text.replace(personal, '/$1/:id')
