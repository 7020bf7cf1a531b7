/** The icon of sanctions, wherever one is told of or issued. */
export { Gavel as SanctionIcon } from 'lucide-react'
