export { friendHelpOrderRequests as default } from '../friendHelpOrders'
