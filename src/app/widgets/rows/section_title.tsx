import styles from './rows.module.css'

/** The heading of a group of rows. */
export function SectionTitle({ text }: { text: string }) {
  return <h2 className={styles.section}>{text}</h2>
}
