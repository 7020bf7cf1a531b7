import styles from './own_words.module.css'

/** What somebody has said, beside a line that no letter of theirs can leave: nobody speaks for another there. */
export const OwnWords = ({ children }: { children: string }) => <p className={styles.words}>{children}</p>
