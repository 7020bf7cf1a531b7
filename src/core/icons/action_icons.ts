export { ChevronLeft as BackIcon, X as CloseIcon } from 'lucide-react'
